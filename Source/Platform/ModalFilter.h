#pragma once
// Only for .cpp files: headers of ours name no Qt type.
#include "Platform/Dialogs.h"
#include <QObject>

class QWindow;

namespace PLOQ {
// While it exists, what the user does reaches only one window and its menus: not the others of the program, and not the
// native fields and pages that lie inside it either. Boxes and dialogs of the platform layer stay alive.
class ModalFilter : public QObject {
public:
    explicit ModalFilter(const DialogOwner& modalWindow);

private:
    bool eventFilter(QObject* receiver, QEvent* event) override;
    bool BelongsToModalWindow(const QWindow& other) const;

    const DialogOwner& window;
};
}
