#pragma once
// Only for .cpp files: headers of ours name no Qt type.
#include "Platform/Menu.h"
#include <QMenuBar>

namespace PLOQ {
class NativeWindow;

// What the menu shows for an item: its text with the letter that chooses it marked by "&", and its shortcut.
String MakeMenuLabel(const MenuItem& item);

// Shows a Menu as the menu bar of a window, and runs the commands that the user chooses there.
class NativeMenuBar : public QMenuBar {
public:
    NativeMenuBar(NativeWindow& frame, const Menu* model);

    bool IsInMenuLoop() const { return isInMenuLoop; }
    // Closes what is open and gives the keyboard back to the frame.
    void EndChoosing();
    // Tells that the user has stopped choosing, if that is so. It happens by itself a moment afterwards.
    void LeaveMenuLoopUnlessOpen();

private:
    void Fill(QWidget& target, const Menu& menu);
    void HandlePopUp();
    bool eventFilter(QObject* watched, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void EnterMenuLoop();
    void LeaveMenuLoop();

    NativeWindow& frame;
    bool isInMenuLoop = false;
};
}
