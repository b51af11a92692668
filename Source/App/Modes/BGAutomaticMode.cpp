/*
 * Plays a building guide in the scene, moved by published commands and by a Lua call. The
 * application supplies the playback, which knows the position and the bricks to show, and the
 * stage, which exists only while a guide is played, puts them before the user. Moves end in Show,
 * which updates the stage, stores the bookmark and tells the scripts the position. When the guide
 * changes, the old playback is torn down and a new one starts at the bookmark.
 */
#include "App/Modes/BGAutomaticMode.h"
#include "App/Modes/GenerateBuildingGuideCommand.h"
#include "App/Modes/GuideStage.h"
#include "App/Panels/ScreenShotCommand.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/SceneSelection.h"
#include "Instructions/BGAutomaticApplication.h"
#include "Program/FunctionCommand.h"
#include "Render/Render.h"
#include "ScriptedUI/NewsForScripts.h"
#include "Scripting/AdapterBindableLuaObject.h"
#include "Scripting/LuaCall.h"
#include "Scripting/LuaClass.h"
#include "UI/ScopedValue.h"

namespace PLOQ {
// The step as it is shown, with its new bricks.
class BGAutomaticMode::BGScreenShotCommand : public ScreenShotCommand {
public:
    explicit BGScreenShotCommand(BGAutomaticMode& owner)
        : ScreenShotCommand(owner.workspace.sceneControl), mode(owner) {}

private:
    RenderQueue* FillQueue() override {
        if (!mode.stage)
            return nullptr;
        RenderQueue* queue = GetSceneControl().GetRender().GetRenderQueue(0);
        mode.stage->QueueStill(*queue);
        return queue;
    }

    BGAutomaticMode& mode;
};

BGAutomaticMode::BGAutomaticMode(const Workspace& shared)
    : Mode(shared, "guideMode", "BGModeMenu"), application(new BGAutomaticApplication) {}

BGAutomaticMode::~BGAutomaticMode() = default;

bool BGAutomaticMode::Create() {
    // Kept as well as published, because Enter runs this command itself.
    generate = new GenerateBuildingGuideCommand(workspace.sceneControl, workspace.progressDialog);
    Publish("generateGuide", generate);
    Publish("screenShot", new BGScreenShotCommand(*this));
    PublishMove("nextStep", Way::Forwards, [](BGPlayback& playback) { return playback.NextStep(); });
    PublishMove("nextPart", Way::Forwards, [](BGPlayback& playback) { return playback.NextBrick(); });
    PublishMove("prevStep", Way::Backwards, [](BGPlayback& playback) { return playback.PreviousStep(); });
    PublishMove("prevPart", Way::Backwards, [](BGPlayback& playback) { return playback.PreviousBrick(); });
    // Replay begins with a step back, so it belongs to the backward commands and is disabled with
    // them at the start, where there is no brick to repeat.
    backwardCommands.PushBack(new FunctionCommand([this] { Replay(); }));
    Publish("replayPart", backwardCommands.Back());
    UpdateCommands();

    LuaState& state = workspace.GetLuaState();
    RegisterClass(state, "Guide", "Object").ForbidNew().Add("SeekToStep", &BGAutomaticMode::SeekToStep);
    RegisterLuaObject(state, "QMZ", "guide", *this, "Guide");
    return true;
}

void BGAutomaticMode::PublishMove(const char* key, Way way, BGPlayback::Move (*move)(BGPlayback&)) {
    // Copies move and way, because the command outlives this call. The playback is fetched anew at
    // each run, since another guide may have replaced it.
    const RefPointer<Command> command(new FunctionCommand([=, this] {
        // Scripts can enable any command.
        if (stage)
            Show(move(*application->GetPlayback()), way);
    }));
    (way == Way::Forwards ? forwardCommands : backwardCommands).PushBack(command);
    Publish(key, command);
}

void BGAutomaticMode::Enter() {
    workspace.sceneControl.GetSelection().UnhideAll(); // the guide has all bricks
    BI& holder = workspace.sceneControl.GetBuildingInstructions();
    SetSubject(&holder);
    {
        // While this is set, TellPosition does not report a missing guide, because the command
        // below may still make one.
        const ScopedValue entering(isEntering, true);
        OnBuildingGuideChanged(holder.HasBuildingGuide());
        generate->Do();
    }
    // No guide has come about, as after a cancel. The scripts are told once more, now with
    // isEntering false, so that they learn of it.
    if (!stage)
        TellPosition();
}

void BGAutomaticMode::Leave() {
    // Comes first, so that a later change of the guide cannot start a playback in a mode that has
    // been left. UpdateCommands comes last, because it goes by the playback that is left.
    Detach();
    EndPlayback();
    UpdateCommands();
}

bool BGAutomaticMode::IsMoving() const {
    return stage && stage->IsMoving();
}

void BGAutomaticMode::OnBuildingGuideChanged(bool hasGuide) {
    EndPlayback();
    if (hasGuide)
        StartPlayback();
    TellPosition();
}

void BGAutomaticMode::StartPlayback() {
    BrickConnectSceneControl& control = workspace.sceneControl;
    application->Initialize(control.GetScene(), *control.GetBuildingInstructions().GetStorage());
    application->SetViewSize(control.GetSize());
    // A negative result and a missing playback both count as failure and leave the mode without a
    // guide.
    if (application->Generate() < 0 || !application->GetPlayback())
        return EndPlayback();
    // ReturnToBookmark uses the stage, so it must exist by then.
    stage = std::make_unique<GuideStage>(control);
    ReturnToBookmark();
}

void BGAutomaticMode::ReturnToBookmark() {
    // Undoes what Show has stored: for step 3 with 2 missing, it seeks to step 3 and takes two
    // bricks away again.
    const auto [step, missingCount] = workspace.sceneControl.GetBuildingInstructions().GetStorage()->GetBookmark();
    BGPlayback& playback = *application->GetPlayback();
    playback.SeekToStep(step);
    for (unsigned i = 0; i < missingCount; ++i)
        playback.PreviousBrick();
    if (StorageScene2::Camera* camera = playback.GetLastCamera())
        stage->LookThrough(*camera);
    // The empty list names no arriving bricks, so nothing glides in when a guide is resumed.
    stage->Show(playback.GetShownPrimitives(), {});
}

void BGAutomaticMode::EndPlayback() {
    // The stage goes before the playback whose primitives it has been given to show.
    stage = nullptr;
    application->Reset();
}

void BGAutomaticMode::Replay() {
    if (!stage)
        return;
    BGPlayback& playback = *application->GetPlayback();
    // Back and forth again leaves the position as it was, but yields the move that brings the last
    // brick.
    playback.PreviousBrick();
    BGPlayback::Move move = playback.NextBrick();
    // The user may have turned the model to see it better.
    move.camera = nullptr;
    Show(move, Way::Forwards);
}

void BGAutomaticMode::SeekToStep(float step) {
    BGPlayback* playback = application->GetPlayback();
    // NaN must be turned away here: it would pass through clamp, and lround has no defined result
    // for it. Of 10 steps, 2.6 leads to step 3, -4 to 0 and 99 to 10.
    if (!playback || std::isnan(step))
        return;
    const auto wanted =
        static_cast<unsigned>(std::lround(std::clamp(step, 0.0f, static_cast<float>(playback->GetTotalSteps()))));
    // A slider answers with the very step that it has just been set to.
    if (wanted == playback->GetCurrentStep())
        return;
    DoWhenProgramIsFree(workspace.GetLuaState(), [this, wanted] {
        // By now the guide may be gone or shorter, so playback and range are tested again. The
        // jump counts as backwards even when it leads ahead, so that no bricks glide in.
        if (BGPlayback* present = application->GetPlayback(); present && wanted <= present->GetTotalSteps())
            Show(present->SeekToStep(wanted), Way::Backwards);
    });
}

void BGAutomaticMode::Show(const BGPlayback::Move& move, Way way) {
    BGPlayback& playback = *application->GetPlayback();
    const BasicArray<BIBrick*> arriving = way == Way::Forwards ? move.bricks : BasicArray<BIBrick*>();
    playback.FindDirections(arriving);
    // Nobody sees the camera turn round nothing.
    const bool isEmptyAtFirst =
        CollectBrickSetPrimitives({arriving.begin(), arriving.end()}).Size() == playback.GetShownPrimitives().Size();
    // If as many primitives arrive as are shown, nothing stood there before, and the camera jumps.
    // With 4 arriving and 20 shown, 16 were there already, and it turns. An empty stage also
    // compares equal, 0 with 0.
    if (move.camera)
        isEmptyAtFirst ? stage->LookThrough(*move.camera) : stage->TurnTo(*move.camera);
    stage->Show(playback.GetShownPrimitives(), arriving);
    workspace.sceneControl.GetBuildingInstructions().GetStorage()->SetBookmark(
        {playback.GetCurrentStep(), playback.CountMissingInStep()});
    TellPosition();
}

void BGAutomaticMode::UpdateCommands() {
    // Without a playback all these commands are disabled, forwards and backwards alike.
    const BGPlayback* playback = application->GetPlayback();
    for (const RefPointer<Command>& command : forwardCommands)
        command->SetEnable(playback && !playback->IsAtEnd());
    for (const RefPointer<Command>& command : backwardCommands)
        command->SetEnable(playback && !playback->IsAtStart());
}

void BGAutomaticMode::TellPosition() {
    UpdateCommands();
    const BGPlayback* playback = application->GetPlayback();
    const unsigned step = playback ? playback->GetCurrentStep() : 0, total = playback ? playback->GetTotalSteps() : 0;
    const bool isModelEmpty = workspace.sceneControl.IsSceneEmpty();
    const NewsForScripts news;
    // The last flag is true only for a model that has bricks but no guide, once entering is over.
    LuaCall(workspace.GetLuaState().GetGlobal("QMZ"), "ShowGuideStep")
        .Run(step, total, isModelEmpty, !playback && !isModelEmpty && !isEntering);
}
}
