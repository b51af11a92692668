local function WithTooltipByName(baseClass)
    local class = Class(baseClass)
    function class:New(parent, name, layout)
        local button = baseClass.New(self, parent, name, layout)
        ExtendedTextTooltipAugmentation:New(button, "tooltip"):SetLocText("Command" .. name)
        return button
    end
    return class
end

NamedButton = WithTooltipByName(ButtonControl)
NamedToggle = WithTooltipByName(ToggleControl)

-- So that a button suits its text in every language.
function FitWidthToText(button, margins)
    local _, height = button:GetSize()
    button:ResizeToFitText()
    button:SetSize(button:GetSize() + margins, height)
end
