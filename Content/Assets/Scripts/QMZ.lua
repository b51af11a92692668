-- What the program calls; see Source/App/Modes/README.md.
QMZ = QMZ or {}

local stageLayouts = {
    editMode = "StageInEditMode",
    viewMode = "StageInViewMode",
    guideMode = "StageInGuideMode",
    browserMode = "StageInBrowserMode",
}

function QMZ:Create()
    CreateCameraCommands()
    CreateToolCommands()
    CreatePaletteCommands()

    local background = controlManager:GetBackground()
    self.screen = Control:New(background, "screen", "Screen")
    -- Lowest, below the dialogs and pop-ups that the program has made before.
    self.screen:SetParent(background, background)
    FollowCurrentTool(self.screen.stage)
end

function QMZ:ShowMode(name)
    for mode in pairs(stageLayouts) do
        self.screen[mode]:SetVisible(mode == name)
    end
    self.screen.stage:Layout(stageLayouts[name])
end

function QMZ:ShowGuideStep(step, total)
    self.screen.guideMode.bar:ShowStep(step, total)
end
