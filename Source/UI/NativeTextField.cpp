#include "UI/NativeTextField.h"
#include "Platform/EventGuard.h"
#include "Platform/KeyMap.h"
#include "Platform/QtText.h"
#include "Platform/QtWindow.h"
#include "Platform/Window.h"
#include "Render/QtFont.h"
#include <QApplication>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPointer>
#include <QWindow>

namespace PLOQ {
// What fields of one line and of several have in common.
class NativeTextField::Editor : public QObject {
public:
    struct Selection {
        int anchor = 0, caret = 0;
    };

    Editor(Owner& told, Window& around, unsigned longest, QWidget* made)
        : widget(made), owner(&told), window(around), maxLength(longest) {
        widget->setWindowFlags(Qt::Window | Qt::FramelessWindowHint);
        widget->setAttribute(Qt::WA_ShowWithoutActivating);
        widget->installEventFilter(this);
        connect(qApp, &QGuiApplication::focusWindowChanged, this, &Editor::TakeKeyboardFromFrame);
    }

    virtual QString GetText() const = 0;
    virtual QWidget& GetMouseTarget() const { return *widget; }

    void Accept(const QString& text) {
        accepted = text;
        if (text != GetText())
            SetText(text);
    }
    const QString& GetAccepted() const { return accepted; }

    void Show();
    void Hide();
    void End();
    // Lets the widget handle the event, and takes back an edit that is not accepted.
    void Send(QObject& target, QEvent& event);

    const std::unique_ptr<QWidget> widget;
    char16_t firstHalf = 0; // of a character that takes two units

protected:
    virtual void SetText(const QString& text) = 0;
    virtual Selection GetSelection() const = 0;
    virtual void Select(const Selection& selection) = 0;
    virtual bool TakesEnter() const = 0;
    void CheckLater() { QMetaObject::invokeMethod(this, &Editor::CheckAndTell, Qt::QueuedConnection); }

private:
    bool eventFilter(QObject* watched, QEvent* event) override;
    bool HandleKey(QKeyEvent& event);
    void Check();
    void CheckAndTell();
    void TakeKeyboardFromFrame();
    void LeaveSurface();

    Owner* owner; // null when it has gone
    Window& window;
    const unsigned maxLength;
    QPointer<QWindow> surface;
    QString accepted;
    Selection selectionBefore; // the edit that is under way
};

void NativeTextField::Editor::Show() {
    if (!surface) {
        surface = FindQtSurface(&window);
        if (!surface)
            return;
        const QRect place = widget->geometry();
        widget->winId(); // makes its window
        widget->windowHandle()->setParent(surface);
        widget->setGeometry(place);
        surface->installEventFilter(this);
    }
    widget->show();
    TakeKeyboardFromFrame();
}

// Never from another program, and not from a box of ours.
void NativeTextField::Editor::TakeKeyboardFromFrame() {
    const QWindow* focused = QGuiApplication::focusWindow();
    if (surface && widget->isVisible() && focused && focused == surface->parent())
        MoveKeyboardTo(*widget->windowHandle());
}

void NativeTextField::Editor::Hide() {
    if (!widget->isVisible())
        return;
    if (QGuiApplication::focusWindow() == widget->windowHandle()) {
        QGuiApplication::inputMethod()->commit();
        window.TakeKeyboardFocus();
    }
    widget->hide();
    Check();
}

// A surface that ends would take the widget's window along.
void NativeTextField::Editor::LeaveSurface() {
    widget->hide();
    widget->windowHandle()->setParent(nullptr);
    surface = nullptr;
}

void NativeTextField::Editor::End() {
    Hide();
    owner = nullptr;
    deleteLater();
}

void NativeTextField::Editor::Send(QObject& target, QEvent& event) {
    selectionBefore = GetSelection();
    target.event(&event);
    Check();
}

bool NativeTextField::Editor::eventFilter(QObject* watched, QEvent* event) {
    if (watched == surface) {
        if (event->type() == QEvent::PlatformSurface &&
            static_cast<QPlatformSurfaceEvent*>(event)->surfaceEventType() ==
                QPlatformSurfaceEvent::SurfaceAboutToBeDestroyed)
            LeaveSurface();
        return false;
    }
    if (!owner)
        return false;
    switch (event->type()) {
    case QEvent::KeyPress: return HandleKey(*static_cast<QKeyEvent*>(event));
    case QEvent::InputMethod: Send(*widget, *event); return true;
    // The other ways to an edit: the menu, the middle button, dropping.
    case QEvent::ContextMenu:
    case QEvent::MouseButtonRelease:
    case QEvent::Drop: selectionBefore = GetSelection(); return false;
    default: return false;
    }
}

static bool MayBeShortcut(Key key, int modifiers) {
    const bool isModifier = key == Key::Control || key == Key::Shift || key == Key::Alt;
    const bool isFunctionKey = ToQtKey(key) >= Qt::Key_F1 && ToQtKey(key) <= Qt::Key_F12;
    return key == Key::Escape || isFunctionKey || (modifiers & CtrlModifier && key != Key::None && !isModifier);
}

bool NativeTextField::Editor::HandleKey(QKeyEvent& event) {
    const Key key = MapKey(event);
    if (key == Key::Return && !TakesEnter()) {
        QMetaObject::invokeMethod(
            this,
            [this] {
                GuardEvent([this] {
                    if (owner)
                        owner->OnFieldEntered();
                });
            },
            Qt::QueuedConnection);
        return true;
    }
    Send(*widget, event);
    // What the field has no use for still runs a command, or cancels a dialog.
    if (const int modifiers = MapModifiers(event.modifiers()); !event.isAccepted() && MayBeShortcut(key, modifiers)) {
        window.KeyDown(key, modifiers, false);
        window.KeyUp(key, modifiers);
    }
    return true;
}

void NativeTextField::Editor::Check() {
    const QString text = GetText();
    if (!owner || text == accepted)
        return;
    const bool isTooLong = maxLength > 0 && text.size() > std::max<qsizetype>(maxLength, accepted.size());
    if (!isTooLong && owner->AcceptsText(FromQt(text))) {
        accepted = text;
        return;
    }
    SetText(accepted);
    Select(selectionBefore);
}

void NativeTextField::Editor::CheckAndTell() {
    Check();
    if (owner)
        GuardEvent([this] { owner->OnFieldEdited(); });
}

class NativeTextField::LineEditor final : public Editor {
public:
    LineEditor(Owner& told, Window& around, const TextFieldSettings& settings)
        : Editor(told, around, settings.maxLength, new QLineEdit), line(static_cast<QLineEdit&>(*widget)) {
        line.setFrame(false);
        line.setAlignment(Qt::AlignLeft | Qt::AlignTop);
        line.setTextMargins(-2, -1, 0, 0); // takes back those that Qt always adds
        connect(&line, &QLineEdit::textChanged, this, &LineEditor::CheckLater);
    }

private:
    QString GetText() const override { return line.text(); }
    void SetText(const QString& text) override { line.setText(text); }
    Selection GetSelection() const override {
        const int caret = line.cursorPosition();
        return {line.hasSelectedText() ? line.selectionStart() + line.selectionEnd() - caret : caret, caret};
    }
    void Select(const Selection& selection) override {
        line.setSelection(selection.anchor, selection.caret - selection.anchor);
    }
    bool TakesEnter() const override { return false; }

    QLineEdit& line;
};

class NativeTextField::TextEditor final : public Editor {
public:
    TextEditor(Owner& told, Window& around, const TextFieldSettings& settings)
        : Editor(told, around, settings.maxLength, new QPlainTextEdit), lines(static_cast<QPlainTextEdit&>(*widget)) {
        const auto policy = [](bool hasBar) { return hasBar ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff; };
        lines.setFrameShape(QFrame::NoFrame);
        lines.document()->setDocumentMargin(0);
        lines.setLineWrapMode(settings.wrapsLines ? QPlainTextEdit::WidgetWidth : QPlainTextEdit::NoWrap);
        lines.setHorizontalScrollBarPolicy(policy(settings.hasHorizontalScrollBar));
        lines.setVerticalScrollBarPolicy(policy(settings.hasVerticalScrollBar));
        connect(&lines, &QPlainTextEdit::textChanged, this, &TextEditor::CheckLater);
    }

private:
    QString GetText() const override { return lines.toPlainText(); }
    QWidget& GetMouseTarget() const override { return *lines.viewport(); }
    void SetText(const QString& text) override {
        lines.setPlainText(text);
        lines.moveCursor(QTextCursor::End);
    }
    Selection GetSelection() const override { return {lines.textCursor().anchor(), lines.textCursor().position()}; }
    void Select(const Selection& selection) override {
        QTextCursor cursor = lines.textCursor();
        cursor.setPosition(selection.anchor);
        cursor.setPosition(selection.caret, QTextCursor::KeepAnchor);
        lines.setTextCursor(cursor);
    }
    bool TakesEnter() const override { return true; }

    QPlainTextEdit& lines;
};

NativeTextField::NativeTextField(Owner& owner, Window& window, const TextFieldSettings& settings) {
    if (settings.isMultiline)
        editor = new TextEditor(owner, window, settings);
    else
        editor = new LineEditor(owner, window, settings);
    // White, as the control draws itself, also on a dark desktop.
    QPalette colors = editor->widget->palette();
    colors.setColor(QPalette::Base, Qt::white);
    colors.setColor(QPalette::Window, Qt::white);
    colors.setColor(QPalette::Text, Qt::black);
    editor->widget->setPalette(colors);
}

NativeTextField::~NativeTextField() {
    editor->End();
}

String NativeTextField::GetText() const {
    return FromQt(editor->GetAccepted());
}

void NativeTextField::SetText(const String& text) {
    editor->Accept(ToQt(text));
}

void NativeTextField::SetFont(const FontPlatform& font) {
    editor->widget->setFont(ToQtFont(font.GetFace()));
    const Color& color = font.GetColor();
    QPalette colors = editor->widget->palette();
    colors.setColor(QPalette::Text, QColor::fromRgbF(color.r, color.g, color.b));
    editor->widget->setPalette(colors);
}

static QRect ToQt(const Rect& rect) {
    return QRectF(rect.x0, rect.y0, rect.Width(), rect.Height()).toRect();
}

void NativeTextField::SetPlace(const Rect& place, const Rect& visiblePart) {
    const QRect whole = ToQt(place);
    // Without a size it would not be shown, and could not have the keyboard.
    editor->widget->setGeometry({whole.topLeft(), whole.size().expandedTo({1, 1})});
    // An empty mask would be none.
    const QRect seen = visiblePart.HasArea() ? ToQt(visiblePart).translated(-whole.topLeft()) : QRect(-1, -1, 1, 1);
    if (editor->widget->mask() != QRegion(seen))
        editor->widget->setMask(seen);
}

void NativeTextField::Show() {
    editor->Show();
}

void NativeTextField::Hide() {
    editor->Hide();
}

static void SendMouse(QWidget& target, QEvent::Type type, const Vector2& point) {
    const QPointF place(point.x, point.y);
    QMouseEvent event(type, place, target.mapToGlobal(place), type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                      type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(&target, &event);
}

void NativeTextField::PressMouse(const Vector2& point) {
    SendMouse(editor->GetMouseTarget(), QEvent::MouseButtonPress, point);
}

void NativeTextField::DragMouse(const Vector2& point) {
    SendMouse(editor->GetMouseTarget(), QEvent::MouseMove, point);
}

void NativeTextField::ReleaseMouse(const Vector2& point) {
    SendMouse(editor->GetMouseTarget(), QEvent::MouseButtonRelease, point);
}

void NativeTextField::PressKey(Key key, int modifiers) {
    Qt::KeyboardModifiers held;
    held.setFlag(Qt::ControlModifier, modifiers & CtrlModifier);
    held.setFlag(Qt::ShiftModifier, modifiers & ShiftModifier);
    held.setFlag(Qt::AltModifier, modifiers & AltModifier);
    // Without a text: what a key writes comes as a character.
    QKeyEvent event(QEvent::KeyPress, ToQtKey(key), held);
    editor->Send(*editor->widget, event);
}

void NativeTextField::Type(char16_t character) {
    if (QChar::isHighSurrogate(character)) {
        editor->firstHalf = character;
        return;
    }
    const QString start = QChar::isLowSurrogate(character) ? QString(QChar(editor->firstHalf)) : QString();
    QKeyEvent event(QEvent::KeyPress, 0, Qt::NoModifier, start + QChar(character));
    editor->Send(*editor->widget, event);
}
}
