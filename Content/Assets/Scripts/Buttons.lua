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

ModeButton = Class(ToggleControl)

-- Its text and its tooltip.
function ModeButton:SetTextKey(key)
    self.textKey = key
    ExtendedTextTooltipAugmentation:New(self, "tooltip"):SetLocText(key)
    self:ShowText(true)
end

function ModeButton:ShowText(isShown)
    self:SetText(isShown and base.GetLocText(self.textKey) or "")
    if isShown then
        FitWidthToText(self, 50)
    else
        self:SetSize(36, nil)
    end
end

-- So that a button suits its text in every language.
function FitWidthToText(button, margins)
    local _, height = button:GetSize()
    button:ResizeToFitText()
    button:SetSize(button:GetSize() + margins, height)
end
