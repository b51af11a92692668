#include "ModelFiles/ModelContainer.h"
#include "ModelFiles/ModelSaverQBFML5.h"
#include "Settings/LocalizedString.h"
#include "Storage/SafeSave.h"
#include "Storage/WholeFile.h"
#include <mutex>

namespace PLOQ {
static constexpr const char *ModelEntry = "IMAGE100.QBFML", *PictureEntry = "IMAGE100.PNG";

// An archive that somebody is inside can't be entered by another name, and keeps standing for its file when that is
// replaced. Recent models are read in the background just when the user opens and saves them, so all take turns.
static std::mutex containerTurn;

// Null for anything but an archive with a model in it.
static RefPointer<Directory> EnterContainer(const Path& path) {
    const RefPointer<Directory> container = path.FileExists() ? path.OpenDirectory() : nullptr;
    return container && container->FileExists(ModelEntry) ? container : nullptr;
}

std::uint64_t GetModelFileSize(const Path& path) {
    String name;
    Descriptor info;
    const RefPointer<Directory> folder = path.GetDirectory()->OpenParent(path.GetText(), name);
    CriticalSectionLock inside(StorageLock());
    return folder && folder->GetChildInfo(name, info) ? info.size : 0;
}

bool IsModelContainer(const Path& path) {
    const std::lock_guard turn(containerTurn);
    return EnterContainer(path) != nullptr;
}

bool OpenModelFile(const Path& path, ModelLoader& loader, StorageScene2& model, unsigned flags) {
    std::unique_lock turn(containerTurn);
    const RefPointer<Directory> container = EnterContainer(path);
    if (!container) {
        turn.unlock();
        return loader.LoadFile(path, model, flags);
    }
    return loader.LoadFile(Path(ModelEntry, container), model, flags, GetModelFileSize(path));
}

bool ReadModelPicture(const Path& path, AString& png) {
    const std::lock_guard turn(containerTurn);
    const RefPointer<Directory> container = EnterContainer(path);
    const RefPointer<File> file = container ? container->OpenFile(PictureEntry, FileAccess::Reading) : nullptr;
    // A PNG is packed already.
    constexpr std::uint64_t mostSwelling = 200;
    return file && file->GetSize() <= mostSwelling * GetModelFileSize(path) && ReadWholeFile(*file, png);
}

static bool AddEntry(Directory& archive, const char* name, const AString& bytes) {
    const RefPointer<File> file = archive.OpenFile(name, FileAccess::Alone, IfMissing::Create);
    return file && file->Write(bytes.Length(), bytes.Data()) && file->Flush();
}

bool SaveModelFile(const Path& path, const StorageScene2& model, const AString& png, String& problem) {
    AString text;
    if (!ModelSaverQBFML5().MakeText(model, text)) {
        problem = LocalizedString("SaveTooDeep");
        return false;
    }
    const std::lock_guard turn(containerTurn);
    SafeSave save(path);
    Directory* const archive = save.GetArchive();
    const bool isSaved = archive && AddEntry(*archive, ModelEntry, text) &&
                         (png.IsEmpty() || AddEntry(*archive, PictureEntry, png)) && save.Commit();
    problem = save.GetProblem();
    if (!isSaved && problem.IsEmpty())
        problem = LocalizedString("SaveWithoutReason");
    return isSaved;
}
}
