/*
 * Turns the selected parts into a template: they are copied to a scene of their own, saved from
 * there into a StorageScene2, written to a file in the user's data folder and added to the
 * palette. Each step needs the one before, and the palette hears of the template only once its
 * file is written.
 */
#include "App/Panels/GroupToLibraryCommand.h"
#include "Catalogue/BrickPalette.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/SceneSelection.h"
#include "Foundation/Uuid.h"
#include "Model/BrickConnect.h"
#include "Model/Scene.h"
#include "Model/SceneMaps.h"
#include "ModelFiles/ModelSaverQBFML5.h"
#include "Program/Messages.h"
#include "Settings/LocalizedString.h"

namespace PLOQ {
static RefPointer<StorageScene2> StoreSelection(const BrickConnectSceneControl& control) {
    // SaveToStorageScene2 takes a scene and no selection, so the parts first get a scene that
    // holds nothing else.
    const RefPointer<Scene> copy = control.GetSceneManager().GetBrickConnect().NewScene();
    SceneCopyMap copies;
    control.GetScene().CopyPartsTo(control.GetSelection().GetParts(), *copy, copies, Scene::CopyGroups::Yes,
                                   Scene::OfGroups | Scene::OfBricks | Scene::OfParts | Scene::OfElements);
    const RefPointer<StorageScene2> model(new StorageScene2);
    SceneSaveMap saved;
    copy->SaveToStorageScene2(*model, saved);
    return model;
}

// Empty when its folder can't be made.
static Path MakeTemplatePath(const String& brand) {
    const RefPointer<Directory> user = QMZApplication::Get().GetUserDataDirectory();
    const RefPointer<Directory> folder =
        user ? user->OpenDirectory("LibraryGroups/" + brand, IfMissing::Create) : nullptr;
    Uuid uuid;
    // An identifier that can't be made gives an empty path as well. As the file's name, a fresh
    // one keeps a new template from overwriting an earlier one.
    if (!folder || !CreateUuid(uuid))
        return {};
    String name;
    UuidToString(name, uuid);
    return Path(name + ".qbfml", folder);
}

static void KeepAsTemplate(StorageScene2& model) {
    String brand;
    // A brand without a name gives an empty path, which ends in the same message as a failed save.
    const Path file = BrandToName(QMZApplication::Get().GetBrand(), brand) ? MakeTemplatePath(brand) : Path();
    // Added before the save, so that the file carries the brand too.
    model.metas.PushBack({{{"name", brand}}, "Brand", {}});
    // The path is tested first, so the saver never runs with an empty one.
    if (ModelSaverQBFML5 saver; file.IsEmpty() || !saver.Save(file, model))
        return TellUser(ErrorMessage, LocalizedString("TemplateNotSaved") + "\n" + saver.message,
                        "TemplateNotSavedTitle");
    QMZApplication::Get().GetBrickPalette().AddLibraryGroup(&model, file);
}

// The reference that StoreSelection returns lasts until KeepAsTemplate is done, which keeps the
// model alive meanwhile.
GroupToLibraryCommand::GroupToLibraryCommand(BrickConnectSceneControl& control)
    : EditorCommand(control, HasSelection, [&control] { KeepAsTemplate(*StoreSelection(control)); }) {}
}
