#pragma once
#include "Editing/BrickConnectSceneControl.h"
#include "Storage/Path.h"

namespace PLOQ {
class ModeSwitch;
class ProgressBarDialog;
class Window;

// The file of the model that is being edited: new, open, save and export, with every question and message that belongs
// to them, and the window's title. All answer false when the user has cancelled, or knows why it failed.
class DocumentFile : public BrickConnectSceneControlObserver {
public:
    DocumentFile(BrickConnectSceneControl& edited, ModeSwitch& modeSwitch, ProgressBarDialog& loadDialog);

    // Save, don't save or cancel. True when the model may go.
    [[nodiscard]] bool AskSaveChanges();
    bool New();
    // Asks which file.
    bool Open();
    // A file that can't be read leaves the open model alone.
    bool Open(const Path& file);

    // Asks for a name unless the model came whole from a file that is the user's to replace.
    bool Save();
    bool SaveAs();
    bool SaveTo(const Path& file);

    // When the program can't go on: offers to save changes, without a picture and with the desktop's boxes. False when
    // the user had no chance to answer.
    [[nodiscard]] bool Rescue(const String& title);

    // The model keeps its own file, and stays changed.
    enum class ExportFormat { LDraw, Version4 };
    bool Export(ExportFormat format);

private:
    void OnModifiedChanged(bool) override { UpdateTitle(); }

    void SetPath(const Path& file, bool mayBeReplaced);
    void UpdateTitle();
    String GetModelName() const;
    Path AskForTarget(const String& name, const char* titleKey, const char* filterKey, const char* extension) const;
    [[nodiscard]] bool Store(StorageScene2& model, const Path& file) const;
    AString TakePicture() const;

    BrickConnectSceneControl& control;
    ModeSwitch& modes;
    ProgressBarDialog& progressDialog;
    Window& window;
    // The camera's at the start. A file brings its own.
    const float newModelFocalLengthMm;
    Path path; // empty for a new model
    bool savesWithoutAsking = false;
    unsigned saveCount = 0;
};
}
