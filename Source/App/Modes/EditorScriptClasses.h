#pragma once

namespace PLOQ {
struct Workspace;

// "Tool", "SceneManager" with its observer and "SceneControl", and the objects QMZ.sceneManager and
// QMZ.controls.sceneControl. Before the modes are made.
void RegisterEditorScriptClasses(const Workspace& workspace);
}
