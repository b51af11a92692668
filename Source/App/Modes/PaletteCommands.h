/*
 * Commands that act on the brick palette, and do so only while they still observe one. The base
 * class settles when a command can be done, and the derived ones merely answer CanApply() and
 * carry out Apply(). News of toggled groups or of a lost palette leads to UpdateEnable().
 */
#pragma once
#include "App/Panels/BrickPaletteControl.h"
#include "Foundation/Command.h"

namespace PLOQ {
// A command about the palette, which looks afresh whether it can be done when groups open or close. It is grey
// once the palette has gone.
class PaletteCommand : public Command, public BrickPaletteControlObserver {
public:
    explicit PaletteCommand(BrickPaletteControl& palette, Toggleable isToggleable = Toggleable::No)
        : Command(true, isToggleable) {
        SetSubject(&palette);
    }

    void Do() final {
        if (GetSubject())
            Apply(*GetSubject());
    }
    void UpdateEnable() final { SetEnable(GetSubject() && CanApply(*GetSubject())); }
    void OnFinalRelease() override {
        BrickPaletteControlObserver::OnFinalRelease();
        Command::OnFinalRelease();
    }

private:
    // Called only with a palette that is there, so overrides needn't check.
    virtual bool CanApply(const BrickPaletteControl&) const { return true; }
    virtual void Apply(BrickPaletteControl& palette) = 0;

    void OnMainGroupsToggled(bool) override { UpdateEnable(); }
    void OnDetached(BrickPaletteControl*) override { UpdateEnable(); }
};

class ExpandMaingroupsCommand : public PaletteCommand {
    using PaletteCommand::PaletteCommand;
    bool CanApply(const BrickPaletteControl& palette) const override { return !palette.AreAllMainGroupsExpanded(); }
    void Apply(BrickPaletteControl& palette) override { palette.ExpandAllMainGroups(); }
};

class CollapseMaingroupsCommand : public PaletteCommand {
    using PaletteCommand::PaletteCommand;
    bool CanApply(const BrickPaletteControl& palette) const override { return !palette.AreAllMainGroupsCollapsed(); }
    void Apply(BrickPaletteControl& palette) override { palette.CollapseAllMainGroups(); }
};

// Toggled while each design is shown once.
class HideMaterialsCommand : public PaletteCommand {
public:
    explicit HideMaterialsCommand(BrickPaletteControl& palette) : PaletteCommand(palette, Toggleable::Yes) {
        // The palette takes over the command's state at the start, so that the two agree before
        // the first use.
        palette.SetHideMaterials(GetToggled());
    }

private:
    // The toggle must have changed before Do() gets here, as an equal value changes nothing.
    void Apply(BrickPaletteControl& palette) override { palette.SetHideMaterials(GetToggled()); }
};
}
