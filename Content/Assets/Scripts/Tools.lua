-- Each tool that the user can choose has a command of its name in QMZ.commands.tools, which is toggled while it is the
-- current one.
local toolNames = {
    "singleSelectionTool", "multipleSelectionTool", "connectedSelectionTool", "sameColorSelectionTool",
    "sameShapeSelectionTool", "sameColorAndShapeSelectionTool", "moveTool", "cloneTool", "hingeTool", "hingeAlignTool",
    "stringPullTool", "clickPullTool", "paintBucketTool", "colorPickerTool", "materialTool", "decorationTool",
    "hideTool", "deleteTool", "buyabilityTool",
}

local function IsCurrent(name)
    return QMZ.tools[name] == QMZ.sceneManager:GetCurrentTool()
end

local function ToggleCommands()
    for name, command in pairs(QMZ.commands.tools) do
        command:Toggle(IsCurrent(name))
    end
end

function CreateToolCommands()
    QMZ.commands.tools = {}
    for _, name in ipairs(toolNames) do
        QMZ.commands.tools[name] = NewCommand(function()
            QMZ.sceneManager:SetCurrentTool(QMZ.tools[name])
            -- A click on the current tool's button has let it come up.
            ToggleCommands()
        end, true)
    end
end

-- A child of the stage that is named after a tool shows with it.
function FollowCurrentTool(stage)
    stage.toolObserver = SceneManagerObserver:New()
    function stage.toolObserver:OnToolChanged()
        ToggleCommands()
        for _, name in ipairs(toolNames) do
            if stage[name] then
                stage[name]:SetVisible(IsCurrent(name))
            end
        end
    end
    stage.toolObserver:OnToolChanged()
end
