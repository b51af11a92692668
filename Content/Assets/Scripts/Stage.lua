local turn = math.rad(15)
local zoomShare = 0.2
local roomAroundModel = 0.15

-- The names tell where the side of the model goes that faces the user, as the icons do.
function CreateCameraCommands()
    local scene = QMZ.controls.sceneControl
    QMZ.commands.camera = {
        turnLeft = NewCommand(function() scene:RotateCamera(turn) end),
        turnRight = NewCommand(function() scene:RotateCamera(-turn) end),
        tiltUp = NewCommand(function() scene:TiltCamera(turn) end),
        tiltDown = NewCommand(function() scene:TiltCamera(-turn) end),
        zoomIn = NewCommand(function() scene:ZoomCamera(zoomShare) end),
        -- Back to where one step in has begun.
        zoomOut = NewCommand(function() scene:ZoomCamera(-zoomShare / (1 - zoomShare)) end),
        zoomToFit = NewCommand(function()
            scene:FitCameraToScene()
            scene:ZoomCamera(-roomAroundModel)
        end),
    }
end

-- A narrow view has no room for the card of "Make buyable" beside the camera's.
function KeepCardsApart(stage)
    local card, margins = stage.buyabilityTool, 2 * 12
    if card then
        local hasRoom = card:GetSize() + stage.camera:GetSize() + margins < stage:GetSize()
        card:Layout(hasRoom and "BesideCamera" or "AboveCamera")
    end
end

function ConnectHingeRows(...)
    local tool = QMZ.tools.hingeTool
    for index, row in ipairs({...}) do
        local ending = index == 1 and "" or index
        tool["SetMinusButton" .. ending](tool, row.less)
        tool["SetPlusButton" .. ending](tool, row.more)
        tool["SetTextInputControl" .. ending](tool, row.angle.field)
    end
end
