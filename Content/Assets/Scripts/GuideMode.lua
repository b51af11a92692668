GuideBar = Class(Control)

function GuideBar:ShowStep(step, total)
    self.count:SetText(base.GetLocText("GuideStep"):format(step, total))
    -- The knob tells of this change too, which is not the user's.
    self.isFollowing = true
    self.steps.knob:SetMinMaxStep(0, total, 1)
    self.steps.knob:SetValue(step)
    self.isFollowing = false
    -- Without steps the knob hides, and stays where it was.
    self.steps.behind:SetVisible(total > 0)
end

function GuideBar:Seek(step)
    if not self.isFollowing then
        QMZ.guide:SeekToStep(step)
    end
end
