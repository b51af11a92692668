/*
 * Gives a window's surface an OpenGL context that lasts from OnCreated to OnDestroyed.
 * CreateContext offers a short list of made-up formats to SelectPixelFormat, turns the winner into
 * a request to Qt, shows the surface and makes the new context current on it. The context pointer
 * is the state they share: while it is null, MakeCurrent answers false, SwapBuffers does nothing
 * and GetProcAddress gives null.
 */
#include "Platform/OpenGLWindow.h"
#include "Foundation/TraceHook.h"
#include "Platform/Application.h"
#include "Platform/NativeWindow.h"
#include "Platform/PixelFormat.h"
#include "Settings/Preferences.h"
#include <QOpenGLContext>
#include <QWindow>

namespace PLOQ {
struct OpenGLWindow::Context {
    explicit Context(QWindow& drawn) : surface(drawn) {}

    QWindow& surface;
    QOpenGLContext native;
};

OpenGLWindow::OpenGLWindow(unsigned compatibilityModeLevel, int samples)
    : level(compatibilityModeLevel), samplesPerPixel(samples) {}

// Here and not in the header, since unique_ptr needs the whole of Context to delete it.
OpenGLWindow::~OpenGLWindow() = default;

bool OpenGLWindow::OnCreated() {
    // The context comes first: where it fails, the base class's part is skipped and the answer is
    // false.
    return CreateContext() && Window::OnCreated();
}

// The system lists no formats: it is told what is wanted. These are the ones worth asking for.
static BasicArray<PixelFormat> ListFormats(int colourBits) {
    BasicArray<PixelFormat> formats;
    for (const auto acceleration : {PixelFormat::Acceleration::Full, PixelFormat::Acceleration::None})
        for (const int depthBits : {24, 16})
            formats.PushBack({.colourBits = colourBits, .depthBits = depthBits, .acceleration = acceleration});
    return formats;
}

bool OpenGLWindow::CreateContext() {
    const int colourBits = GetDescription().colourDepth;
    const BasicArray<PixelFormat> formats = ListFormats(colourBits);
    const int chosen = SelectPixelFormat(formats, colourBits, level);
    if (chosen == 0)
        return false;
    // The choice counts from 1, so 3 means formats[2], the first without acceleration.
    const PixelFormat& format = formats[static_cast<unsigned>(chosen) - 1];
    // Read when the driver is loaded, with the first surface.
    if (format.acceleration == PixelFormat::Acceleration::None)
        qputenv("LIBGL_ALWAYS_SOFTWARE", "1");

    QSurfaceFormat wanted;
    wanted.setRenderableType(QSurfaceFormat::OpenGL);
    wanted.setProfile(QSurfaceFormat::CompatibilityProfile);
    wanted.setVersion(2, 1);
    wanted.setDepthBufferSize(format.depthBits);
    wanted.setStencilBufferSize(format.stencilBits);
    wanted.setSwapBehavior(QSurfaceFormat::DoubleBuffer);
    wanted.setSamples(samplesPerPixel);

    QWindow& surface = GetNativeWindow()->GetSurface();
    surface.setFormat(wanted);
    surface.show();
    context = std::make_unique<Context>(surface);
    // The same format as the surface's, because a context can't be made current on a surface that
    // doesn't match it.
    context->native.setFormat(wanted);
    if (context->native.create() && MakeCurrent())
        return true;
    context.reset();
    return false;
}

void OpenGLWindow::OnDestroyed() {
    // Current once more for what the base class does at the end. The reset has to follow, or that
    // code would find no context.
    MakeCurrent();
    Window::OnDestroyed();
    context.reset();
}

bool OpenGLWindow::MakeCurrent() {
    if (!context)
        return false;
    const QOpenGLContext* current = QOpenGLContext::currentContext();
    // The surface counts too, as a context may be current on another one.
    if (current == &context->native && current->surface() == &context->surface)
        return true;
    return context->native.makeCurrent(&context->surface);
}

void OpenGLWindow::SwapBuffers() {
    if (MakeCurrent())
        context->native.swapBuffers(&context->surface);
}

void* OpenGLWindow::GetProcAddress(const char* name) const {
    return context ? reinterpret_cast<void*>(context->native.getProcAddress(name)) : nullptr;
}

void ReportOpenGLCrash(const char* file, int line) {
    static bool wasReported = false;
    // Set before the work begins, so a failure met while this one is handled returns at once.
    if (std::exchange(wasReported, true))
        return;
    Application::SuspendUpdates();
    std::uint32_t level = 0;
    Preferences::Instance()->GetInt("CompatibilityModeLevel", level);
    String text = String("Detected OpenGL crash when called from: ") + file + ", ";
    text.AppendInt(line);
    text += ", compatibility mode level: ";
    text.AppendUInt(level);
    TraceLine(text + ".");
    if (Application* application = Application::Get()) {
        application->HandleGraphicsFailure();
        // Nothing moves any more, so nobody could end the program by hand.
        application->EndModal();
        application->Quit(false);
    }
}
}
