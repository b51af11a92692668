#pragma once
#include "Program/QMZApplication.h"
#include <functional>

namespace PLOQ {
class BrickDatabase;
class OpenGLWindow;

// The application of a test or measuring program, with a window and a renderer. It reads the built content, and keeps
// the user's files in a folder of its own. There is one for the process, since its end takes every service along.
class TestProgram : public QMZApplication {
public:
    struct Message {
        int kind;
        String text, caption;
    };

    // Starts it, if this is the first call.
    static TestProgram& Get();
    // Preferences, brand and messages as at the start. For the beginning of each test.
    void Reset();

    // 1024 x 768 inside.
    OpenGLWindow& GetWindow() const { return *window; }
    Render& GetRender() const { return *render; }
    // The built catalogue, loaded with the first call.
    BrickDatabase& GetDatabase();

    // One tick of the program's loop: the desktop's events, then both updaters.
    void Tick();
    // Ticks until the condition holds. False when it hasn't within a minute.
    [[nodiscard]] bool TickUntil(const std::function<bool()>& condition);

    int ShowMessage(int kind, const String& text, const String& caption, const String&, const String&,
                    const String&) override;
    int ShowMessageWithDontShowAgain(MessageKind kind, const String& preference, const String& checkText,
                                     const String& text, const String& caption, const String& button) override;
    bool NewModel() override;
    bool OpenModel(const Path& path) override;

    // What was asked of it. No box is shown; each is answered with `answer`.
    BasicArray<Message> messages;
    int answer = 0;
    unsigned newModelCount = 0;
    Path openedModel;

private:
    TestProgram();
    ~TestProgram() override = default;

    RefPointer<OpenGLWindow> window;
    RefPointer<Render> render;
    RefPointer<BrickDatabase> database;
};
}
