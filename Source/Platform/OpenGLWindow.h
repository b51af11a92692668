#pragma once
#include "Platform/Window.h"

namespace PLOQ {
// A window whose client area is drawn with OpenGL: version 2.1 or later in the compatibility profile, double buffered,
// with depth and stencil buffers. Frame buffer 0 is the window itself.
//
// The context comes with the native window and is current from then on, full screen or not; observers find it so in
// WindowCreated and, for the last time, in WindowDestroyed. After that MakeCurrent answers false, and there is nothing
// left to delete.
class OpenGLWindow : public Window {
public:
    // The level steers away from drivers that fail: at 0 a graphics card is preferred by far, from 100 on everything is
    // drawn by the processor. The renderer leaves out features by it, too.
    //
    // Several samples per pixel make outlines smooth; the driver may give fewer.
    explicit OpenGLWindow(unsigned compatibilityModeLevel, int samples = 0);
    ~OpenGLWindow() override;

    unsigned GetCompatibilityModeLevel() const { return level; }

    // Costs next to nothing when it is current already.
    bool MakeCurrent();
    // Shows what was drawn.
    void SwapBuffers();
    // The driver's function of that name. An answer is no proof that it works: ask for the version or the extension.
    void* GetProcAddress(const char* name) const;

protected:
    bool OnCreated() override;
    void OnDestroyed() override;
    virtual bool CreateContext();

private:
    struct Context;

    const unsigned level;
    const int samplesPerPixel;
    std::unique_ptr<Context> context;
};

// For whoever calls OpenGL and finds that the driver has failed for good, with the place of the call. Only the first
// report of the process counts: it stops all updates and painting, lets Application::HandleGraphicsFailure tell the
// user, and ends the program.
void ReportOpenGLCrash(const char* file, int line);
}
