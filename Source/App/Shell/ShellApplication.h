#pragma once
#include "Catalogue/BrickPalette.h"
#include "Platform/OpenGLWindow.h"
#include "Program/QMZApplication.h"

namespace PLOQ {
class BrickConnect;
class GraphicsCardInfo;
class ModelView;
class OpenGLRender;
class SingleInstance;

// The program: it starts everything in order, keeps it, and lets it go in the reverse order.
class ShellApplication : public QMZApplication {
public:
    // The arguments are those of the process, the program's file first.
    explicit ShellApplication(BasicArray<String>& arguments);
    ~ShellApplication() override;

    // False when the program can't go on; the user knows why by then.
    [[nodiscard]] bool Start();
    // After Start.
    OpenGLWindow& GetWindow() const { return *window; }

    // Instead of Start, when the program runs already: gives it the document, which may be empty. False when that
    // fails; the user knows why by then.
    [[nodiscard]] bool HandOver(const SingleInstance& instance, const Path& document) const;

    // Shows the model, and tells the user what could not be read of it. False when that was everything.
    bool OpenModel(const Path& path) override;
    bool NewModel() override;
    int ShowMessageWithDontShowAgain(MessageKind kind, const String& preference, const String& checkText,
                                     const String& text, const String& caption, const String& button) override;
    void HandleGraphicsFailure() override;

private:
    bool OpenWindow();
    bool LoadCatalogue();
    void FillPalette();
    // `key` is the text above the file's name.
    void TellProblems(const Path& path, const char* key, const String& problems) const;
    // In the user's folder, where downloads go, or else beside the program.
    RefPointer<Directory> FindData(const char* preference) const;

    RefPointer<OpenGLWindow> window;
    RefPointer<OpenGLRender> render;
    RefPointer<GraphicsCardInfo> graphicsCardInfo;
    RefPointer<BrickDatabase> database;
    RefPointer<BrickConnect> brickConnect;
    RefPointer<ModelView> view;
};
}
