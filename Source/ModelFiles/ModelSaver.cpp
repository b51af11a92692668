/*
 * Writes text through a SafeSave and turns each failure into a message with the full path and its
 * reason.
 */
#include "ModelFiles/ModelSaver.h"
#include "Storage/SafeSave.h"

namespace PLOQ {
bool ModelSaver::WriteFile(const Path& path, const AString& text) {
    message.Clear();
    SafeSave save(path);
    File* const file = save.GetFile();
    if (!file) {
        message = String("Unable to open file: ") + path.GetFullPath() + " (" + save.GetProblem() + ")";
        return false;
    }
    // Commit is reached only after a successful Write, so incomplete text never replaces the file.
    if (!file->Write(text.Length(), text.Data()) || !save.Commit()) {
        message = String("Unable to write to file: ") + path.GetFullPath() + " (" + save.GetProblem() + ")";
        return false;
    }
    return true;
}
}
