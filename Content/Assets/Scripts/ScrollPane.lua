ScrollPane = Class(Control)

local wheelStep = 64

-- Content that `isGrid` gets the pane's width, and fills it with as many columns as fit.
function ScrollPane:SetContent(content, isGrid)
    self.content, self.isGrid = content, isGrid
    self.view.content = content
    self.view:Layout("ScrolledContent")
    self:FitContent()
end

function ScrollPane:Zoom(scale)
    if self.content then
        self.content:SetScale(scale, scale)
        self:FitContent()
    end
end

function ScrollPane:FitContent()
    if not self.content then
        return
    end
    if self.isGrid then
        self.content:SetSize(math.floor(self.view:GetSize() / self.content:GetScale()))
    end
    self:UpdateScrollBar()
end

local function FitBar(track, shown, whole)
    track:SetVisible(whole > shown)
    track.knob:SetProportionalOverUnder(shown, whole)
    track.knob:SetMinMaxStep(0, math.max(whole - shown, 0), 1)
end

function ScrollPane:UpdateScrollBar()
    local shownWidth, shownHeight = self.view:GetSize()
    local wholeWidth, wholeHeight = self.view:GetContentExtent()
    self.empty:SetVisible(wholeHeight == 0)
    FitBar(self.track, shownHeight, wholeHeight)
    if self.sidewaysTrack then
        FitBar(self.sidewaysTrack, shownWidth, wholeWidth)
    end
end

function ScrollPane:ScrollTo(distance)
    self.content:SetPosition(nil, -distance)
end

function ScrollPane:ScrollSidewaysTo(distance)
    self.content:SetPosition(-distance, nil)
end

function ScrollPane:TurnWheel(notches)
    self.track.knob:Increase(-notches * wheelStep)
end

function ScrollPane:TurnPage(isForward)
    local _, page = self.view:GetSize()
    self.track.knob:Increase(isForward and page or -page)
end
