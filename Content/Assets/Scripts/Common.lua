function Class(baseClass)
    local class = setmetatable({}, baseClass.classMetatable)
    class.classMetatable = {__index = class}
    return class
end

function NewCommand(action, isToggleable)
    local command = Command:New(true, isToggleable)
    command.Do = function() action() end
    return command
end

-- Makes a control of the program the child `name` of `parent`, and lays it out.
function Adopt(parent, name, control, layout)
    parent[name], control.parent = control, parent
    control:SetParent(parent)
    control:Layout(layout)
end

-- Calls `follow` now and whenever the preference changes, for as long as `owner` lives.
function FollowPreference(owner, key, follow)
    local observer = PreferencesObserver:New()
    function observer:OnPreferenceChanged(changed)
        if changed:lower() == key:lower() then
            follow()
        end
    end
    observer:Connect()
    owner[observer] = true
    follow()
end
