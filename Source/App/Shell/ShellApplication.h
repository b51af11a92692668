#pragma once
#include "Program/QMZApplication.h"

namespace PLOQ {
class GraphicsCardInfo;
class MainWindow;
class SingleInstance;
class Trigger;
class UserInterface;
class Window;

// The program: it starts everything in order, keeps it, and lets it go in the reverse order.
//
//     ShellApplication application(arguments);
//     if (application.Start(document))
//         application.Run();
class ShellApplication : public QMZApplication {
public:
    // The arguments are those of the process, the program's file first.
    explicit ShellApplication(BasicArray<String>& arguments);
    ~ShellApplication() override;

    // The document, which may be empty, is opened as soon as the program runs. False when the program can't go on; the
    // user knows why by then.
    [[nodiscard]] bool Start(const Path& document);
    // When an exception ends it, the user may still save their model.
    bool Run() override;
    // In the destructor's place when Run has answered false: what an exception has broken off is half done, and taking
    // it apart could crash.
    [[noreturn]] void EndAtOnce() const;
    // Both after Start.
    Window& GetWindow() const;
    UserInterface& GetUserInterface() const { return *userInterface; }

    // Instead of Start, when the program runs already: gives it the document, which may be empty. False when that
    // fails; the user knows why by then.
    [[nodiscard]] bool HandOver(const SingleInstance& instance, const Path& document) const;

    bool NewModel() override;
    bool OpenModel(const Path& path) override;
    bool Save() override;
    bool SaveAs() override;
    bool SaveTo(const Path& path) override;
    bool AskSaveChanges() override;
    bool HasUnsavedWork() const override;
    bool CanQuit() override;

    int ShowMessage(int kind, const String& text, const String& caption, const String& firstButton,
                    const String& secondButton, const String& thirdButton) override;
    int ShowMessageWithDontShowAgain(MessageKind kind, const String& preference, const String& checkText,
                                     const String& text, const String& caption, const String& button) override;
    void ShowPreferences() override;
    void HandleGraphicsFailure() override;

private:
    bool OpenWindow();
    void Greet(const Path& document);
    void OfferRescue(const String& title);
    [[noreturn]] static void EndAfterLostException();

    RefPointer<MainWindow> window;
    RefPointer<Render> render;
    RefPointer<GraphicsCardInfo> graphicsCardInfo;
    std::unique_ptr<UserInterface> userInterface;
    RefPointer<Trigger> startUp;
    bool isFirstStart = false, hasOfferedRescue = false;
};
}
