/*
 * Decides whether work asked for by a script may run now or has to wait. A shared count tells how
 * many pieces of news are being delivered; while it is above zero, or the application can't ask
 * the user, work is queued in an object kept in the state's registry. That object listens to the
 * main updater just while it has something waiting.
 */
#include "ScriptedUI/NewsForScripts.h"
#include "Foundation/Updater.h"
#include "Platform/Application.h"
#include "Scripting/BindableLuaObject.h"
#include "Scripting/LuaState.h"
#include <vector>

namespace PLOQ {
// A count rather than a flag, because news can set off further news: the inner one ending must not
// make the program look free.
static unsigned newsUnderWay = 0;

static bool IsProgramFree() {
    return newsUnderWay == 0 && Application::Get()->CanAskUser();
}

NewsForScripts::NewsForScripts() {
    ++newsUnderWay;
}

NewsForScripts::~NewsForScripts() {
    --newsUnderWay;
}

namespace {
// One for each state, in its registry.
class WaitingWork : public BindableLuaObject, public UpdateObserver {
public:
    static RefPointer<WaitingWork> Of(LuaState& state) {
        constexpr const char* key = "waitingWork";
        if (state.GetRegistry().RawGetField(key).IsNil())
            (new WaitingWork)->Bind(state.GetRegistry().CreateTable(key));
        return ObjectOf<WaitingWork>(state.GetRegistry().RawGetField(key));
    }

    void Add(std::function<void()> work) {
        waiting.push_back(std::move(work));
        SetSubject(MainUpdater::Instance().Get());
    }

private:
    void Update() override {
        // The updates go on behind a dialog that a menu has opened.
        if (!IsProgramFree())
            return;
        // Both the subscription and the list are cleared before the work runs. Work that queues
        // more then subscribes anew and fills a fresh list, not the one being walked through.
        Detach();
        for (const std::function<void()>& work : std::exchange(waiting, {}))
            work();
    }

    std::vector<std::function<void()>> waiting;
};
}

void DoWhenProgramIsFree(LuaState& state, std::function<void()> work) {
    if (IsProgramFree())
        work();
    else
        WaitingWork::Of(state)->Add(std::move(work));
}
}
