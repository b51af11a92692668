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

-- Where the tools need the room, the buttons of the modes do with their icons.
function QMZ:FitToolbar()
    if not self.screen then
        return
    end
    local row, tools = self.screen.modes.row, self.screen.editMode.tools
    local function ShowTexts(areShown)
        for _, button in ipairs{row.editMode, row.viewMode, row.guideMode} do
            button:ShowText(areShown)
        end
    end
    -- A hidden row has no width, and the buttons shall stay where they are in all modes.
    tools.fullWidth = math.max(tools.fullWidth or 0, (tools:GetSize()))
    ShowTexts(true)
    if tools:GetPosition() + tools.fullWidth > self.screen:GetSize() then
        ShowTexts(false)
    end
end

function QMZ:ShowMode(name)
    for mode in pairs(stageLayouts) do
        self.screen[mode]:SetVisible(mode == name)
    end
    self.screen.stage:Layout(stageLayouts[name])
    self:FitToolbar()
end

function QMZ:ShowGuideStep(step, total, isModelEmpty, isGuideMissing)
    local mode = self.screen.guideMode
    mode.bar:ShowStep(step, total)
    mode.howToBegin:SetVisible(step == 0 and total > 0)
    mode.nothingToBuild:SetVisible(isModelEmpty)
    mode.howToMake:SetVisible(isGuideMissing)
end
