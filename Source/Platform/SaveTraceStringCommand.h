#pragma once
#include "Foundation/Command.h"

namespace PLOQ {
class DialogOwner;

// Saves what the trace log keeps in memory to a file that the user chooses. The log keeps something only while its flag
// TraceHook::Keep is set.
class SaveTraceStringCommand : public Command {
public:
    // The dialogs stay above `newOwner`, which must outlive the command.
    explicit SaveTraceStringCommand(const DialogOwner& newOwner) : owner(newOwner) {}
    void Do() override;

private:
    const DialogOwner& owner;
};
}
