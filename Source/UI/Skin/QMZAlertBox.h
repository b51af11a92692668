#pragma once
#include "Program/QMZApplication.h"
#include "UI/Skin/ModalControl.h"

namespace PLOQ {
class ToggleControl;

// The program's message box: a sign, a title, a text, up to three buttons and perhaps a check box.
//
//     const int answer = box->ShowModal({QuestionMessage, "Delete this group?", "Delete group", {"Yes", "No"}});
class QMZAlertBox : public ModalControl {
public:
    struct Message {
        // A MessageKind; any other number shows no sign.
        int kind = InformationMessage;
        String text = {}, title = {};
        // The first stands on the right, the second beside it, the third on the left. The last two need a text to show.
        std::array<String, 3> buttons = {};
        // With both, a check box takes the third button's corner. It starts with that value, and leaves its own there.
        bool* checkValue = nullptr;
        String checkText = {};
    };

    explicit QMZAlertBox(ControlManager& controlManager);
    ~QMZAlertBox() override;

    [[nodiscard]] bool Create() override;
    // Waits in a modal loop, and answers which button was pressed, from 0. Enter and Space press the first; Escape
    // presses the second if there is one, else the first, and so does the end of the program. Outside Application::Run
    // there is no loop, and it answers so at once.
    //
    // A message that comes meanwhile takes the box over, and the one before is shown again afterwards.
    int ShowModal(const Message& message);

    void Accept() override { Answer(0); }
    void Cancel() override;

private:
    struct Question;

    void ButtonClicked(Control& button) override;
    void Answer(int button);
    void Present(const Question& shown);
    void PresentCheckBox(const Question& shown);
    float GetWidthOfButtons() const;

    RefPointer<RenderControl> icon, titleLabel, messageLabel;
    RefPointer<ContainerControl> messageScroller;
    std::array<RefPointer<QMZButtonControl>, 3> buttons;
    RefPointer<ToggleControl> checkBox; // null while the message has none
    Question* question = nullptr;       // the one that is shown
};
}
