// PackQar FOLDER ARCHIVE
//
// Packs all that is in a folder into a QAR archive. The same contents give the same bytes.
#include "Storage/PackQar.h"
#include "Foundation/TextConversion.h"
#include "Storage/RootDirectory.h"
#include "Storage/SafeSave.h"
#include <filesystem>
#include <iostream>

using namespace PLOQ;

// Opens the folder and the target through the storage classes, packs the one into the other and
// commits the result. Native paths are made absolute and put behind "file" to become storage
// paths.
static String ToStoragePath(const char* nativePath) {
    return "file" + FromUTF8(std::filesystem::absolute(nativePath).c_str());
}

static int Fail(const String& what, const String& why) {
    std::cerr << "PackQar: " << what.ToUTF8().Data() << ' ' << why.ToUTF8().Data() << '\n';
    return 1;
}

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "PackQar FOLDER ARCHIVE\n";
        return 2;
    }
    if (!RegisterStorageFactories())
        return 1;
    const RefPointer<RootDirectory> root = RootDirectory::Get();
    const RefPointer<Directory> folder = root->OpenDirectory(ToStoragePath(arguments[1]));
    if (!folder)
        return Fail(arguments[1], "is no folder");
    // Commit is called only after all has been packed; every earlier return leaves the save
    // uncommitted.
    SafeSave save(Path(ToStoragePath(arguments[2]), root));
    String problem;
    const bool isPacked = save.GetFile() && PackQar(folder.Get(), *save.GetFile(), &problem);
    // Asked before isPacked, because a problem names what in the folder stopped the packing.
    // Without one, a failure lies with the target, and the save knows the reason.
    if (!problem.IsEmpty())
        return Fail(problem, "can't be packed");
    if (!isPacked || !save.Commit())
        return Fail(arguments[2], "can't be written: " + save.GetProblem());
}
