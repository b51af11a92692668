Palette = Class(Control)

function CreatePaletteCommands()
    QMZ.commands.editMode.findBrick = NewCommand(function() QMZ.controls.editMode.palette:FocusSearch() end)
end

function Palette:Connect()
    QMZ.controls.editMode.palette = self
    self.bricks:SetContent(QMZ.brickPaletteControl, true)
end

-- The program calls this when the palette has other bricks.
function Palette:UpdateBrickPaletteControl()
    self.bricks:FitContent()
end

-- The program tells whether a box and a colour keep bricks out.
function Palette:ShowFilters(hasBox, hasColor)
    self.filters.filterBoxes:Toggle(hasBox)
    self.filters.filterColors:Toggle(hasColor)
end

function Palette:FocusSearch()
    if not self:GetVisible() then
        QMZ.commands.editMode.slidePalette:Do()
    end
    self.search.field:SetFocus()
    self.search.field:SelectAll()
end

function Palette:Search(text)
    self.search.field.hint:SetVisible(text == "")
    QMZ.brickPaletteControl:SetBrickFilterDescription(text)
    self.bricks.track.knob:SetValue(0)
end

local function ShowBelow(popup, button)
    -- The click has toggled it, but no filter has changed yet.
    button:Toggle(not button:GetToggled())
    popup.opener = button
    popup:SetParent(controlManager:GetBackground())
    popup:Layout("PalettePopup")
end

function Palette:ShowBoxes()
    ShowBelow(QMZ.controls.editMode.filterControlBox, self.filters.filterBoxes)
end

function Palette:ShowColors()
    local grid = QMZ.controls.editMode.materialGridControl
    local allColors = grid.allColors or ButtonControl:New(grid, "allColors", "AllColorsButton")
    -- In these editions a colour is no filter, and the grid leaves no room for the button.
    local commands = QMZ.commands
    allColors:SetVisible(not commands.brandPLOQVennmoor:GetToggled() and not commands.brandQMZExtended:GetToggled())
    ShowBelow(grid, self.filters.filterColors)
end
