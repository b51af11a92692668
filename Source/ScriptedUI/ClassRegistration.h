#pragma once

// The script classes of this room one by one, for RegisterScriptClasses. A class comes behind its base. Controls that
// scripts make belong to `manager`; that and the store outlive the state.
namespace PLOQ {
class ControlManager;
class LayoutStore;
class LuaState;
class SimpleSound;

void RegisterControlClass(LuaState& state, ControlManager& manager);
void RegisterButtonControlClass(LuaState& state, ControlManager& manager);
void RegisterToggleControlClass(LuaState& state, ControlManager& manager);
void RegisterRadioGroupClass(LuaState& state);
void RegisterSliderControlClass(LuaState& state, ControlManager& manager);
void RegisterTextInputControlClass(LuaState& state, ControlManager& manager, const LayoutStore& store);
void RegisterArrayControlClass(LuaState& state, ControlManager& manager);
void RegisterMatrixControlClass(LuaState& state, ControlManager& manager);
void RegisterContainerControlClass(LuaState& state, ControlManager& manager);
void RegisterWindowControlClass(LuaState& state, ControlManager& manager);
void RegisterWebBrowserControlClass(LuaState& state, ControlManager& manager);

// The base class, and those that add next to nothing to an augmentation of the toolkit. `click` may be null.
void RegisterControlAugmentationClasses(LuaState& state, SimpleSound* click);
void RegisterTooltipAugmentationClasses(LuaState& state);
void RegisterSaveRectAugmentationClass(LuaState& state);
void RegisterDragAugmentationClass(LuaState& state);
void RegisterPopupAugmentationClass(LuaState& state);

void RegisterControlManagerClass(LuaState& state);
void RegisterControlManagerObserverClass(LuaState& state, ControlManager& manager);
void RegisterPreferencesObserverClass(LuaState& state);
}
