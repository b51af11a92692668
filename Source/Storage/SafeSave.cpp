/*
 * Opens a replacement for the target, lets the caller fill it directly or as a zip archive, and
 * has the folder put it in place on Commit. A step that fails here leaves its number in problem,
 * which GetProblem turns into words.
 */
#include "Storage/SafeSave.h"
#include "Storage/ZipStorageDirectory.h"
#include <cerrno>
#include <system_error>

namespace PLOQ {
SafeSave::SafeSave(const Path& target) {
    CriticalSectionLock inside(StorageLock());
    if (target.GetDirectory())
        folder = target.GetDirectory()->OpenParent(target.GetText(), name, IfMissing::Create);
    if (!folder) {
        Fail(ENOENT);
        return;
    }
    // Cleared, so that an older error isn't reported when the call fails without setting one.
    errno = 0;
    file = folder->OpenReplacement(name, 0, ReadOnly::Keep);
    if (!file)
        Fail(errno);
}

SafeSave::~SafeSave() = default;

Directory* SafeSave::GetArchive() {
    CriticalSectionLock inside(StorageLock());
    if (!file || archive)
        return archive.Get();
    volume = new ZipStorageVolume(file);
    if (!volume->ReadCentralDirectory())
        return nullptr;
    archive = new ZipStorageDirectory(folder.Get(), name, volume, volume->GetRoot(), String());
    // Whoever else asks for this name wants the old one.
    archive->Detach();
    return archive.Get();
}

bool SafeSave::Commit() {
    CriticalSectionLock inside(StorageLock());
    // Taken out of the member, so GetFile gives null from here on and a second Commit returns
    // false.
    const RefPointer<File> finished = std::move(file);
    if (!finished)
        return false;
    archive = nullptr;
    const bool isWhole = !volume || volume->Finish();
    volume = nullptr;
    // Flush stands first, so it runs even when Finish has failed.
    if (!finished->Flush() || !isWhole)
        return Fail(finished->GetSystemError());
    errno = 0;
    return folder->PutInPlace(*finished, name) || Fail(errno);
}

// Not every failure has a number; that one is as good as any then.
bool SafeSave::Fail(int systemError) {
    problem = systemError != 0 ? systemError : EIO;
    return false;
}

String SafeSave::GetProblem() const {
    // Before the Commit, a failed write is known only to the file itself, so that is asked.
    const int number = problem == 0 && file ? file->GetSystemError() : problem;
    return number == 0 ? String() : String(std::generic_category().message(number).c_str());
}

bool SaveFile(const Path& target, std::uint64_t count, const void* bytes, String* problem) {
    SafeSave save(target);
    const bool saved = save.GetFile() && save.GetFile()->Write(count, bytes) && save.Commit();
    if (problem)
        *problem = save.GetProblem();
    return saved;
}
}
