#pragma once
#include "App/Modes/Mode.h"
#include "Instructions/BGPlayback.h"
#include "Instructions/BI.h"

namespace PLOQ {
class BGAutomaticApplication;
class GuideStage;

// Guide: the model is built before the user's eyes, step by step or brick by brick. Without a guide, as after a cancel,
// it shows the whole model and offers to make one.
class BGAutomaticMode : public Mode, private BuildingGuideObserver {
public:
    explicit BGAutomaticMode(const Workspace& shared);
    ~BGAutomaticMode() override;

    bool Create() override;
    // Makes the guide first, if there is none. One that was followed before goes on where it was left.
    void Enter() override;
    void Leave() override;

    // Whether bricks or the camera are still on their way. No command waits for that.
    bool IsMoving() const;

private:
    class BGScreenShotCommand;
    enum class Way { Forwards, Backwards };
    void PublishMove(const char* key, Way way, BGPlayback::Move (*move)(BGPlayback&));
    void Replay();
    void SeekToStep(float step);
    // Only bricks that come forwards glide in.
    void Show(const BGPlayback::Move& move, Way way);

    void OnBuildingGuideChanged(bool hasGuide) override;
    void StartPlayback();
    void ReturnToBookmark();
    void EndPlayback();
    void UpdateCommands();
    void TellPosition();

    const RefPointer<BGAutomaticApplication> application;
    std::unique_ptr<GuideStage> stage; // while a guide is played
    bool isEntering = false;           // a guide may still be made without being asked for
    RefPointer<Command> generate;
    BasicArray<RefPointer<Command>> forwardCommands, backwardCommands;
};
}
