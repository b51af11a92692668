#include "UI/NativeTextField.h"
#include "Platform/EventGuard.h"
#include "Platform/KeyMap.h"
#include "Platform/NativeKeyboard.h"
#include "Platform/QtText.h"
#include "Platform/QtWindow.h"
#include "Platform/Window.h"
#include "Render/QtFont.h"
#include "UI/EditingKeys.h"
#include <QApplication>
#include <QLineEdit>
#include <QMenu>
#include <QPlainTextEdit>
#include <QPointer>
#include <QPointingDevice>
#include <QRegularExpression>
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
        widget->installEventFilter(this);
        connect(qApp, &QApplication::focusChanged, this, &Editor::TakeFocusFromFrame);
    }

    virtual QString GetText() const = 0;
    virtual void Select(const Selection& selection) = 0;
    void SelectAll() { Select({0, static_cast<int>(GetText().size())}); }
    virtual QWidget& GetMouseTarget() const { return *widget; }

    void Accept(const QString& text) {
        accepted = text;
        if (text != GetText())
            SetText(text);
    }
    const QString& GetAccepted() const { return accepted; }

    // In pixels of the client area.
    void SetPlace(const QRect& place);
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
    virtual bool IsMultiline() const = 0;
    void CheckLater() { QMetaObject::invokeMethod(this, &Editor::CheckAndTell, Qt::QueuedConnection); }

private:
    bool EnterFrame();
    void LeaveFrame();
    void TakeFocusFromFrame();
    bool eventFilter(QObject* watched, QEvent* event) override;
    void HandleKey(QKeyEvent& event);
    void HandleText(QInputMethodEvent& event);
    bool HandlePress(QMouseEvent& event);
    void KeepSelectionAndLoseFocus();
    void Trim(QString& text, int& caret) const;
    void Check();
    void CheckAndTell();

    Owner* owner; // null when it has gone
    Window& window;
    const unsigned maxLength;
    QPointer<QWindow> surface;
    bool isShown = false;
    QString accepted;
    Selection selectionBefore; // the edit that is under way
};

// As a widget of the frame it gets the keyboard from Qt alone, at once, and the desktop's focus stays where it is.
bool NativeTextField::Editor::EnterFrame() {
    if (widget->parentWidget())
        return true;
    QWidget* frame = FindQtFrame(&window);
    if (!frame)
        return false;
    surface = FindQtSurface(&window);
    widget->setParent(frame);
    widget->setAttribute(Qt::WA_NativeWindow); // only a window can lie above the surface
    connect(frame, &QObject::destroyed, this, &Editor::LeaveFrame);
    return true;
}

// A frame that ends would take the widget along.
void NativeTextField::Editor::LeaveFrame() {
    isShown = false;
    widget->setParent(nullptr);
}

void NativeTextField::Editor::SetPlace(const QRect& place) {
    if (EnterFrame())
        widget->setGeometry(place.translated(surface->position()));
}

void NativeTextField::Editor::Show() {
    if (!EnterFrame())
        return;
    isShown = true;
    widget->setFocusProxy(nullptr);
    widget->show();
    widget->setFocus();
}

void NativeTextField::Editor::Hide() {
    if (!std::exchange(isShown, false))
        return;
    // Its menu would go with it, and Qt would not see that the keyboard is back.
    for (QMenu* menu : widget->findChildren<QMenu*>())
        menu->close();
    if (widget->hasFocus())
        QGuiApplication::inputMethod()->commit();
    QWidget& frame = *widget->parentWidget();
    // Not hasFocus, which is false while another window is active.
    if (frame.focusWidget() == widget.get())
        frame.setFocus();
    widget->hide();
    // The menu bar gives the focus back to whom it took it from, and would keep it if that one is hidden.
    widget->setFocusProxy(&frame);
    Check();
}

// Qt gives it to the frame at a click beside the menus.
void NativeTextField::Editor::TakeFocusFromFrame() {
    if (isShown && QApplication::focusWidget() == widget->parentWidget())
        widget->setFocus();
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
    if (!owner)
        return false;
    switch (event->type()) {
    // What is ignored goes on to the frame, and into the window's queue.
    case QEvent::KeyRelease: event->ignore(); return true;
    case QEvent::KeyPress: HandleKey(*static_cast<QKeyEvent*>(event)); return true;
    case QEvent::InputMethod: HandleText(*static_cast<QInputMethodEvent*>(event)); return true;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
        return watched == &GetMouseTarget() && HandlePress(*static_cast<QMouseEvent*>(event));
    case QEvent::FocusOut: KeepSelectionAndLoseFocus(); return true;
    // The other ways to an edit: the menu, the middle button, dropping.
    case QEvent::ContextMenu:
    case QEvent::MouseButtonRelease:
    case QEvent::Drop: selectionBefore = GetSelection(); return false;
    default: return false;
    }
}

void NativeTextField::Editor::HandleKey(QKeyEvent& event) {
    const Key key = MapKey(event);
    const bool isOwn = IsEditingKey(key, MapModifiers(event.modifiers())) && (key != Key::Return || IsMultiline()) &&
                       !window.IsInputWaiting();
    if (isOwn)
        Send(*widget, event);
    event.setAccepted(isOwn);
}

void NativeTextField::Editor::HandleText(QInputMethodEvent& event) {
    // What is finished as the field hides still belongs to it.
    if (!isShown || !window.IsInputWaiting())
        return Send(*widget, event);
    NativeKeyboard::HandleText(event, window);
    QInputMethodEvent unfinished(event.preeditString(), event.attributes());
    Send(*widget, unfinished);
}

bool NativeTextField::Editor::HandlePress(QMouseEvent& event) {
    const bool isSecond = event.type() == QEvent::MouseButtonDblClick;
    if (event.button() != Qt::LeftButton)
        return false;
    // What waits may take the focus away. Then this click must bring it back, or the keys that follow would go astray.
    if (event.spontaneous() && window.IsInputWaiting()) {
        const QPoint point = GetMouseTarget().mapTo(widget->parentWidget(), event.pos()) - surface->position();
        const Vector2 position(static_cast<float>(point.x()), static_cast<float>(point.y()));
        isSecond ? window.MouseDoubleClick(position, LeftButton) : window.MouseButtonDown(position, LeftButton);
        window.MouseButtonUp(position, LeftButton);
        return true;
    }
    if (!isSecond || !owner->IsNumber())
        return false;
    Send(GetMouseTarget(), event);
    SelectAll();
    return true;
}

// The focus is also away for the time of a menu. Qt keeps the selection for this reason only.
void NativeTextField::Editor::KeepSelectionAndLoseFocus() {
    QFocusEvent event(QEvent::FocusOut, Qt::ActiveWindowFocusReason);
    static_cast<QObject&>(*widget).event(&event);
}

// Makes what has just been put in, and ends at the caret, fit the field.
void NativeTextField::Editor::Trim(QString& text, int& caret) const {
    static const QRegularExpression breaks(R"(\R|\t)");
    if (!IsMultiline()) {
        caret = static_cast<int>(text.left(caret).replace(breaks, " ").size());
        text.replace(breaks, " ");
    }
    const int excess = static_cast<int>(text.size() - std::max<qsizetype>(maxLength, accepted.size()));
    if (maxLength == 0 || excess <= 0)
        return;
    int cut = std::max(caret - excess, 0);
    const int end = cut + excess;
    if (cut > 0 && text[cut].isLowSurrogate())
        --cut;
    text.remove(cut, end - cut);
    caret = cut;
}

void NativeTextField::Editor::Check() {
    const QString edited = GetText();
    if (!owner || edited == accepted)
        return;
    QString text = edited;
    int caret = std::max(GetSelection().anchor, GetSelection().caret);
    Trim(text, caret);
    if (!owner->AcceptsText(FromQt(text))) {
        SetText(accepted);
        Select(selectionBefore);
        return;
    }
    Accept(text);
    if (text != edited)
        Select({caret, caret});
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
        line.setAlignment(Qt::AlignLeft | Qt::AlignAbsolute | Qt::AlignTop);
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
    bool IsMultiline() const override { return false; }

    QLineEdit& line;
};

class NativeTextField::TextEditor final : public Editor {
public:
    TextEditor(Owner& told, Window& around, const TextFieldSettings& settings)
        : Editor(told, around, settings.maxLength, new QPlainTextEdit), lines(static_cast<QPlainTextEdit&>(*widget)) {
        const auto policy = [](bool hasBar) { return hasBar ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff; };
        lines.setFrameShape(QFrame::NoFrame);
        lines.document()->setDocumentMargin(0);
        lines.document()->setDefaultTextOption(QTextOption(Qt::AlignLeft | Qt::AlignAbsolute));
        lines.setLineWrapMode(settings.wrapsLines ? QPlainTextEdit::WidgetWidth : QPlainTextEdit::NoWrap);
        lines.setHorizontalScrollBarPolicy(policy(settings.hasHorizontalScrollBar));
        lines.setVerticalScrollBarPolicy(policy(settings.hasVerticalScrollBar));
        lines.viewport()->installEventFilter(this);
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
    bool IsMultiline() const override { return true; }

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

void NativeTextField::SelectAll() {
    editor->SelectAll();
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
    editor->SetPlace({whole.topLeft(), whole.size().expandedTo({1, 1})});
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

// Of a device of their own: Qt would take them for the real mouse's, and no longer see that a second press on the field
// makes a double click.
static void SendMouse(QWidget& target, QEvent::Type type, const Vector2& point, int button) {
    static const QPointingDevice* const device =
        new QPointingDevice("Window", 0, QInputDevice::DeviceType::Mouse, QPointingDevice::PointerType::Generic,
                            QInputDevice::Capability::Position, 1, 3);
    const auto changed = static_cast<Qt::MouseButton>(1 << button);
    const QPointF place(point.x, point.y);
    QMouseEvent event(type, place, target.mapToGlobal(place), type == QEvent::MouseMove ? Qt::NoButton : changed,
                      type == QEvent::MouseButtonRelease ? Qt::NoButton : changed, Qt::NoModifier, device);
    QCoreApplication::sendEvent(&target, &event);
}

void NativeTextField::PressMouse(const Vector2& point, int button) {
    SendMouse(editor->GetMouseTarget(), QEvent::MouseButtonPress, point, button);
}

void NativeTextField::DoubleClickMouse(const Vector2& point) {
    SendMouse(editor->GetMouseTarget(), QEvent::MouseButtonDblClick, point, LeftButton);
}

void NativeTextField::DragMouse(const Vector2& point) {
    SendMouse(editor->GetMouseTarget(), QEvent::MouseMove, point, LeftButton);
}

void NativeTextField::ReleaseMouse(const Vector2& point, int button) {
    QWidget& target = editor->GetMouseTarget();
    SendMouse(target, QEvent::MouseButtonRelease, point, button);
    if (button != RightButton)
        return;
    const QPoint place = QPointF(point.x, point.y).toPoint();
    QContextMenuEvent event(QContextMenuEvent::Mouse, place, target.mapToGlobal(place));
    QCoreApplication::sendEvent(&target, &event);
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
