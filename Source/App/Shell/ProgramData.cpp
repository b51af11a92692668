/*
 * Finds the brick database and the palettes by the names in the preferences, and loads them for
 * the application. LoadBrickDatabase comes first, as the other two functions need the database
 * that it returns. FindData does the searching for both the bricks and the palettes.
 */
#include "App/Shell/ProgramData.h"
#include "App/Shell/PaletteLoading.h"
#include "Catalogue/BrickSortKey.h"
#include "Foundation/TraceHook.h"
#include "Online/BrickVersionLoaderXML.h"
#include "Online/Collections.h"
#include "Program/QMZApplication.h"
#include "Settings/Preferences.h"
#include "Storage/StandardDirectories.h"

namespace PLOQ {
// The name "db" is tried as "db.qar" and then "db" in the user's folder, and then the same way in
// the resources. A place that is null is skipped, and the first hit wins.
static RefPointer<Directory> FindData(const char* preference) {
    String name;
    Preferences::Instance()->GetString(preference, name);
    for (const RefPointer<Directory>& place :
         {Application::Get()->GetUserDataDirectory(), GetStandardDirectory(StandardDirectoryKind::Resource)})
        for (const String& file : {name + ".qar", name})
            if (const RefPointer<Directory> found = place ? place->OpenDirectory(file) : nullptr)
                return found;
    return nullptr;
}

RefPointer<BrickDatabase> LoadBrickDatabase() {
    const RefPointer<Directory> folder = FindData("userBrickDBDirName");
    if (!folder)
        return nullptr;
    const RefPointer<BrickDatabase> database(new BrickDatabase(*folder));
    const bool withAssemblies = Preferences::Instance()->GetBoolOr("LoadAssemblies", true);
    return database->LoadPrimitives(BrickDatabase::KeepDirectories, withAssemblies) ? database : nullptr;
}

// The folders from FindData and OpenNativeDirectory are temporaries. They live until the whole
// SetCollectionSet call is done, so the raw pointers taken from them hold while LoadPalettes runs.
void FillBrickPalette(const BrickDatabase& database) {
    SetSortByIdOnly(Preferences::Instance()->GetBoolOr("SORTBYIDONLY", false));
    String singleBag;
    Preferences::Instance()->GetString("PalettePath", singleBag);
    const RefPointer<Directory> user = Application::Get()->GetUserDataDirectory();
    const RefPointer<Directory> templates = user ? user->OpenDirectory("LibraryGroups") : nullptr;
    SetCollectionSet("PaletteNames", LoadPalettes(QMZApplication::Get().GetBrickPalette(), database,
                                                  FindData("userPalettesDirName").Get(),
                                                  OpenNativeDirectory(singleBag).Get(), templates.Get()));
}

// No list is the normal case and passes silently. A list that is there but can't be opened or
// parsed leaves a line in the trace.
void CheckBrickVersions(const BrickDatabase& database) {
    const Path list("BrickVersion.xml", Application::Get()->GetUserDataDirectory());
    if (!list.FileExists())
        return;
    const RefPointer<File> file = list.OpenFile(FileAccess::Reading);
    BrickUpdates updates;
    if (!file || !BrickVersionLoaderXML::Load(*file, database.GetVersion(), updates)) {
        TraceLine(String("BrickVersion.xml can't be read."));
        return;
    }
    for (const auto& [version, archive] : updates.files) {
        String line("Brick set ");
        version.ToString(line);
        TraceLine(line + " (" + archive + ") is newer, and not installed.");
    }
}
}
