#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Containers.h"
#include "Foundation/String.h"
#include <cstdint>
#include <functional>
#include <optional>

namespace PLOQ {
// The system's own number of a window; 0 is no window.
using NativeHandle = std::uintptr_t;

// A window that boxes and dialogs stay above.
class DialogOwner {
public:
    virtual NativeHandle GetNativeHandle() const = 0;

protected:
    ~DialogOwner() = default;
};

// What is about to be shown to the user.
struct DialogRequest {
    enum class Kind { Message, Error, Confirm, Choice, OpenFile, SaveFile, Folder, Print };

    Kind kind = Kind::Message;
    std::optional<String> title = {}; // none: the program's name, or what the desktop calls such a dialog
    String text = {};
    // Of a choice only. Enter, Escape and closing the box all press the first.
    BasicArray<String> buttons = {};
    // Files and folders only, all in native form.
    String initialFolder = {};
    String initialName = {};
    BasicArray<Pair<String, String>> filters = {};
    const DialogOwner* owner = nullptr;
    // Printing only: shows the dialog, which sets the job's printer up. False when the user cancels.
    std::function<bool()> choosePrinter = {};
};

struct DialogReply {
    static constexpr int Unanswered = -1;

    // The place of the pressed button, from 0; closing a box presses the last. In dialogs 0 means chosen. A choice is
    // never made in the user's place: without a display, or when the program ends meanwhile, it stays unanswered.
    int button = 0;
    String nativePath = {}; // for printing: the PDF file that takes the printer's place
    unsigned filter = 0;
};

// The one door through which every box and dialog of this layer goes.
class Dialogs {
public:
    using Answerer = std::function<DialogReply(const DialogRequest&)>;

    static DialogReply Show(const DialogRequest& request);
    // True while a box or dialog waits for the user: its input must not be held back.
    static bool IsOpen();
    // Whoever tests what a box leads to answers here in the user's place. An empty function brings the user back.
    static void SetAnswerer(Answerer answerer);
};
}
