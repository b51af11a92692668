#pragma once
// Only for .cpp files: headers of ours name no Qt type.
#include "Platform/Dialogs.h"
#include <QObject>

class QWindow;

namespace PLOQ {
// While it exists, what the user does reaches only one window, with its menus and the text fields inside it, and not
// the others of the program. Boxes and dialogs of the platform layer stay alive.
class ModalFilter : public QObject {
public:
    explicit ModalFilter(const DialogOwner& modalWindow);

private:
    bool eventFilter(QObject* receiver, QEvent* event) override;
    bool BelongsToModalWindow(const QWindow& other) const;

    const DialogOwner& window;
};
}
