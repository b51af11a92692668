#pragma once
#include "Platform/Window/Window.h"

namespace PLOQ {
// A window whose client area is drawn with OpenGL: version 2.1 or later in the compatibility profile, double buffered,
// with depth and stencil buffers. Frame buffer 0 is the window itself.
//
// The context comes with the native window and is current from then on; observers find it so in WindowCreated and, for
// the last time, in WindowDestroyed. After that MakeCurrent answers false, and there is nothing left to delete.
class OpenGLWindow : public Window {
public:
    // The level steers away from drivers that fail: 0 wants a graphics card, 1 to 99 take what there is, and from 100
    // on everything is drawn by the processor. The renderer reads it too.
    explicit OpenGLWindow(unsigned compatibilityModeLevel);
    ~OpenGLWindow() override;

    unsigned GetCompatibilityModeLevel() const { return level; }

    // Cheap when it is current already.
    bool MakeCurrent();
    void SwapBuffers();
    // Null when the driver has no such function; but a function that answers may still not work. Ask the extension
    // string or the version first.
    void* GetProcAddress(const char* name) const;
    // Any thread that draws elsewhere may take the context away; this tells.
    bool IsCurrent() const;

    void OnFinalRelease() override;

protected:
    bool OnCreated() override;
    void OnDestroyed() override;
    virtual bool CreateContext();

private:
    struct Context;

    void ReleaseContext();

    const unsigned level;
    std::unique_ptr<Context> context;
};

// For whoever calls OpenGL: the driver failed for good in the source line that is named. Only the first such report of
// the process counts. It stops all updates and drawing, and Application::HandleGraphicsFailure tells the user.
void ReportOpenGLCrash(const char* file, int line);
}
