#include "Platform/SaveTraceStringCommand.h"
#include "Foundation/TextConversion.h"
#include "Foundation/TraceHook.h"
#include "Platform/Platform.h"
#include "Storage/SafeSave.h"

namespace PLOQ {
// UTF-16, the low byte first, with its mark in front. Answers what to tell the user; null when all went well.
static const char* Save(const Path& path, const String& text) {
    SafeSave save(path);
    if (!save.GetFile())
        return "Could not open file for write.";
    if (!save.GetFile()->Write(2, "\xFF\xFE"))
        return "Could not write header to file.";
    const AString bytes = EncodeText(text, 0, text.Length(), TextEncoding::UTF16LittleEndian);
    if (!save.GetFile()->Write(bytes.Length(), bytes.Data()) || !save.Commit())
        return "Could not write to file.";
    return nullptr;
}

void SaveTraceStringCommand::Do() {
    Path path;
    unsigned filter = 0;
    if (!Platform::Get().ShowSaveFileDialog(path, nullptr, "", {}, filter, &owner, ""))
        return;
    if (const char* problem = Save(path, TraceHook::Instance().GetKeptText()))
        Platform::Get().ShowMessageBox(problem, "Write log error!", &owner);
}
}
