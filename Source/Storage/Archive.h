#pragma once
#include "Foundation/ObjectFactory.h"
#include "Storage/Directory.h"

// What zip and QAR archives have in common.
namespace PLOQ {
// The file of an archive that shall be entered, and how the folder will be called that stands for it.
struct ArchiveFile {
    // False when the factory's `args` ask for something else, or when there is no such file. The name that is asked for
    // may lack the extension (".zip"). Open for writing if possible, else for reading.
    bool Open(ObjectFactoryArgs& args, const String& extension);

    RefPointer<Directory> folder;
    RefPointer<File> file;
    String name;
    String alias;       // may be empty
    bool isNew = false; // an empty file that shall become an archive
};

// Folders inside archives lie at most so deep; what lies deeper is damaged or meant to do harm.
inline constexpr unsigned DeepestArchiveFolder = 256;
}
