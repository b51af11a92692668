/*
 * Plays a user at the window: the mouse and key calls hand made-up events to the window object and
 * then run one update, so the manager has dealt with them on return. The driver remembers where
 * the mouse is, and presses, releases and double clicks happen there. It makes a control manager
 * of its own and closes it, or borrows one. Construction brings window size, back buffer and mouse
 * to a known state; pictures are drawn afresh whenever they are read.
 */
#include "Support/UI/ControlDriver.h"
#include "Foundation/Clock.h"
#include "Platform/OpenGLWindow.h"
#include "Render/Render.h"
#include "UI/TooltipManager.h"
#include <QImage>
#include <stdexcept>

namespace PLOQ {
static const Vector2 UsualSize(1024, 768);

// The driver owns the reference that is taken here.
static RenderControlManager& CreateManager(TestProgram& program) {
    program.Reset();
    // What the desktop has to tell of a new window, such as its focus, must not fall into the test.
    program.Tick();
    const RefPointer<RenderControlManager> manager(new RenderControlManager(program.GetWindow(), program.GetRender()));
    if (!manager->Initialize())
        throw std::runtime_error("The control manager can't be initialised");
    // The local pointer gives up its reference on return; this second one keeps the manager alive
    // until the destructor's Release.
    manager->AddRef();
    return *manager;
}

ControlDriver::ControlDriver() : ControlDriver(CreateManager(TestProgram::Get())) {
    // Set before Install: the delegated constructor has finished, so if Install throws, the
    // destructor runs and has to close the manager.
    ownsManager = true;
    TooltipManager::Install(manager);
}

ControlDriver::ControlDriver(RenderControlManager& borrowed)
    : program(TestProgram::Get()), window(program.GetWindow()), manager(borrowed), root(manager.GetMainRoot()) {
    ResizeWindow(UsualSize);
    // ResizeWindow returns early, without painting, when the size fits already. After a real
    // resize this second call finds nothing to do.
    FitBackBuffer();
    // Twice: the window doesn't tell a place at which the last driver has left the mouse.
    MoveMouse({-2, -2});
    MoveMouse({-1, -1});
}

ControlDriver::~ControlDriver() {
    if (ownsManager) {
        manager.Close();
        manager.Release();
    }
    // For a borrowed manager too, since PassTime may have stopped the clock.
    ResumeClock();
}

Vector2 ControlDriver::GetCenter(const Control& control) {
    // Rounded down to a whole pixel: a control of 15 x 10 is hit at (7, 5) of its own space.
    return control.ToRootPoint({std::floor(control.GetSize().x / 2), std::floor(control.GetSize().y / 2)});
}

void ControlDriver::MoveMouse(const Vector2& place) {
    mouse = place;
    window.MouseMoved(mouse);
    Update();
}

void ControlDriver::Press(int button) {
    window.MouseButtonDown(mouse, button);
    Update();
}

void ControlDriver::ReleaseButton(int button) {
    window.MouseButtonUp(mouse, button);
    Update();
}

void ControlDriver::Click(const Vector2& place, int button) {
    MoveMouse(place);
    Press(button);
    ReleaseButton(button);
}

void ControlDriver::DoubleClick(const Vector2& place, int button) {
    Click(place, button);
    // Stands in place of the second press, so the window hears down, up, double click, up.
    window.MouseDoubleClick(mouse, button);
    Update();
    ReleaseButton(button);
}

void ControlDriver::Drag(const Vector2& from, const Vector2& to, int button) {
    MoveMouse(from);
    Press(button);
    // From (5, 5) to (5, 25) the mouse stops at y = 10, 15 and 20, with an update at each stop.
    const Vector2 way = to - from;
    for (const float part : {0.25f, 0.5f, 0.75f})
        MoveMouse(from + RoundToPixel({way.x * part, way.y * part}));
    MoveMouse(to);
    ReleaseButton(button);
}

void ControlDriver::Wheel(float notches) {
    window.MouseWheel(0, notches);
    Update();
}

void ControlDriver::KeyDown(Key key, int modifiers) {
    window.KeyDown(key, modifiers, false);
    Update();
}

void ControlDriver::KeyUp(Key key, int modifiers) {
    window.KeyUp(key, modifiers);
    Update();
}

void ControlDriver::PressKey(Key key, int modifiers) {
    // Both get the same modifiers, which suits a letter typed while Shift is held, but not Shift
    // itself.
    KeyDown(key, modifiers);
    KeyUp(key, modifiers);
}

void ControlDriver::Type(const String& text) {
    for (const char16_t character : text)
        window.Char(character, 0, false);
    Update();
}

void ControlDriver::Update() {
    MainUpdater::Instance()->Update();
}

void ControlDriver::PassTime(unsigned milliseconds) {
    StopClockAt(GetMilliseconds() + milliseconds);
    Update();
}

void ControlDriver::ResizeWindow(const Vector2& clientSize) {
    if (root.GetSize() == clientSize)
        return;
    WindowDescription description = window.GetDescription();
    description.size = clientSize + window.GetFrameSize();
    // Both must have the size, because ReadPicture takes its measures from the root and its pixels
    // from the renderer.
    const auto hasArrived = [&] {
        return root.GetSize() == clientSize && program.GetRender().GetWindowSize() == clientSize;
    };
    if (!window.SetDescription(description) || !program.TickUntil(hasArrived))
        throw std::runtime_error("The window doesn't take that size");
    FitBackBuffer();
}

// The driver of the graphics card may give the hidden picture the window's new size only when it has been shown.
void ControlDriver::FitBackBuffer() {
    // Outlives the single driver: the next one at the same size needs no paint.
    static Vector2 fitted;
    if (std::exchange(fitted, root.GetSize()) != root.GetSize())
        manager.Paint();
}

QImage ControlDriver::ReadPicture() {
    const auto width = static_cast<int>(root.GetSize().x), height = static_cast<int>(root.GetSize().y);
    // Three bytes a pixel and no padding, which is how they are read.
    BasicArray<uchar> pixels;
    pixels.Resize(3u * width * height);
    if (!manager.Draw() || !program.GetRender().ReadPixels(pixels.Data(), width, height, false))
        throw std::runtime_error("The window can't be read");
    // The first QImage merely refers to `pixels`; the conversion makes a copy that outlives them.
    // The line length is given because Qt otherwise expects lines padded to four bytes.
    return QImage(pixels.Data(), width, height, 3 * width, QImage::Format_BGR888).convertToFormat(QImage::Format_RGB32);
}

QImage ControlDriver::ReadPicture(const Rect& part) {
    return ReadPicture().copy(QRectF(part.x0, part.y0, part.Width(), part.Height()).toRect());
}
}
