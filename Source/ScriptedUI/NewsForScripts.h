#pragma once
#include <functional>

namespace PLOQ {
class LuaState;

// Stands on the stack while scripts are told of a change, as opposed to input of the user. The program may be in the
// middle of that change, as when a button turns grey halfway through an edit, and can't begin another one there.
//
//     const NewsForScripts news;
//     CallLuaMethod("OnToolChanged", previous, current);
class NewsForScripts {
public:
    NewsForScripts();
    NewsForScripts(const NewsForScripts&) = delete;
    NewsForScripts& operator=(const NewsForScripts&) = delete;
    ~NewsForScripts();
};

// For script methods that change the model, the mode or the tool. The work is done at once, unless scripts are hearing
// news or a box or dialog waits for the user: then at the next update of the main loop after that, in the order of
// asking, if the state still lives.
void DoWhenProgramIsFree(LuaState& state, std::function<void()> work);
}
