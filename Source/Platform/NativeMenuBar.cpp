#include "Platform/NativeMenuBar.h"
#include "Platform/KeyMap.h"
#include "Platform/NativeWindow.h"
#include "Platform/QtText.h"
#include "Settings/LocalizedString.h"
#include <QApplication>
#include <QKeyEvent>
#include <QPainter>

namespace PLOQ {
String MakeMenuLabel(const MenuItem& item) {
    if (item.subMenu)
        return "&" + item.text;
    const String keyLabel = GetKeyLabel(item.key);
    if (keyLabel.IsEmpty())
        return item.text;
    String label = item.text + "   (";
    const struct {
        ModifierBit bit;
        const char* key;
    } modifiers[] = {
        {CtrlModifier, "MENUCTRL+"},
        {ShiftModifier, "MENUSHIFT+"},
        {AltModifier, "MENUALT+"},
    };
    for (const auto& [bit, key] : modifiers)
        if (item.modifiers & bit)
            label += LocalizedString(key);
    // A letter or digit also chooses the item while the menu is open.
    if (keyLabel.Length() == 1)
        if (const int place = label.FindCharNoCase(keyLabel[0]); place >= 0)
            label.InsertChars(static_cast<unsigned>(place), 1, u'&');
    return label + keyLabel + ")";
}

NativeMenuBar::NativeMenuBar(NativeWindow& frame, const Menu* model) : QMenuBar(&frame), frame(frame) {
    setNativeMenuBar(false);
    if (model)
        Fill(*this, *model);
    // An empty bar keeps its height, so that the client area doesn't jump when the menus come.
    if (actions().isEmpty())
        addAction(" ");
}

static void RefreshMarks(QAction& shown, const Command* command) {
    shown.setEnabled(command && command->GetEnable());
    if (command && command->GetToggleable()) {
        shown.setCheckable(true);
        shown.setChecked(command->GetToggled());
    }
}

void NativeMenuBar::Fill(QWidget& target, const Menu& menu) {
    for (const RefPointer<MenuItem>& item : menu.items) {
        auto* shown = new QAction(ToQt(MakeMenuLabel(*item)), &target);
        target.addAction(shown);
        if (item->text.IsEmpty()) {
            shown->setSeparator(true);
        } else if (item->subMenu) {
            auto* popUp = new QMenu(this);
            Fill(*popUp, *item->subMenu);
            shown->setMenu(popUp);
            if (&target == this)
                popUp->installEventFilter(this);
            connect(popUp, &QMenu::aboutToShow, this, &NativeMenuBar::HandlePopUp);
            connect(popUp, &QMenu::aboutToHide, this, &NativeMenuBar::LeaveMenuLoopUnlessOpen, Qt::QueuedConnection);
        } else {
            const ObjectRefPointer<Command> command = item->command;
            connect(shown, &QAction::triggered, this, [this, command] {
                LeaveMenuLoop();
                frame.Run(command);
            });
            if (auto* popUp = qobject_cast<QMenu*>(&target))
                connect(popUp, &QMenu::aboutToShow, shown, [shown, command] { RefreshMarks(*shown, command.Get()); });
        }
    }
}

void NativeMenuBar::HandlePopUp() {
    // The pop-up takes the mouse, so the end of a drag that is under way would never be heard of.
    frame.ReleaseMouse();
    EnterMenuLoop();
}

void NativeMenuBar::EndChoosing() {
    for (QMenu* popUp : findChildren<QMenu*>())
        popUp->hide();
    if (frame.focusWidget() == this)
        frame.setFocus();
    LeaveMenuLoop();
}

// Escape in one of the bar's own menus ends the choice. Qt would keep the keyboard in the bar until a second Escape,
// and whatever was typed meanwhile would be lost.
bool NativeMenuBar::eventFilter(QObject* watched, QEvent* event) {
    const bool isEscape = event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape;
    if (!isEscape || !qobject_cast<QMenu*>(watched))
        // Qt would count a tap on Alt while the bar is greyed, and take the next one for the way out of it.
        return isEnabled() && QMenuBar::eventFilter(watched, event);
    EndChoosing();
    return true;
}

// Qt's own style marks a title only while its menu is open: after a tap on Alt nothing would show where the keys go.
void NativeMenuBar::paintEvent(QPaintEvent* event) {
    QMenuBar::paintEvent(event);
    if (!hasFocus() || !activeAction())
        return;
    QPainter painter(this);
    painter.setPen(QPen(palette().highlight(), 2));
    painter.drawRect(actionGeometry(activeAction()).adjusted(1, 1, -1, -1));
}

// The keyboard also gets into the bar without opening a menu.
void NativeMenuBar::focusInEvent(QFocusEvent* event) {
    QMenuBar::focusInEvent(event);
    EnterMenuLoop();
}

void NativeMenuBar::focusOutEvent(QFocusEvent* event) {
    QMenuBar::focusOutEvent(event);
    QMetaObject::invokeMethod(this, &NativeMenuBar::LeaveMenuLoopUnlessOpen, Qt::QueuedConnection);
}

void NativeMenuBar::EnterMenuLoop() {
    if (!std::exchange(isInMenuLoop, true))
        frame.TellMenuLoop(true);
}

void NativeMenuBar::LeaveMenuLoop() {
    if (std::exchange(isInMenuLoop, false))
        frame.TellMenuLoop(false);
}

// Going from one menu to the next closes the one before, and the bar loses the focus to the menu that it opens.
void NativeMenuBar::LeaveMenuLoopUnlessOpen() {
    if (QApplication::activePopupWidget())
        return;
    // When a letter has opened the menu after a tap on Alt, Qt leaves the keyboard here, with no title marked.
    if (hasFocus() && !activeAction())
        frame.setFocus();
    if (!hasFocus())
        LeaveMenuLoop();
}
}
