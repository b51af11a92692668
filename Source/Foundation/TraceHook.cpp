/*
 * Sends trace entries to the terminal, a file and a list in memory, as the flags choose. TraceLine
 * and TraceVerbose go through the single hook to Write, which builds the entry and hands it to
 * each output under the mutex. The file is opened by the first entry that needs it, and
 * SetTraceName closes it so that the next entry opens the new one.
 */
#include "Foundation/TraceHook.h"
#include "Foundation/Clock.h"
#include "Foundation/StandardFolders.h"
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <unistd.h>

namespace PLOQ {
// In one piece, so that nothing is lost when the program dies right afterwards.
static void WriteAll(int file, const AString& bytes) {
    // A write may take only part of the bytes or be interrupted by a signal, so the loop goes on
    // from where it got to.
    for (const char* place = bytes.begin(); place != bytes.end();) {
        const ssize_t written = write(file, place, bytes.end() - place);
        if (written > 0)
            place += written;
        else if (errno != EINTR)
            return;
    }
}

TraceHook& TraceHook::Instance() {
    // Never destroyed, because static objects trace while the program ends.
    static TraceHook& hook = *new TraceHook;
    return hook;
}

TraceHook::TraceHook() : startMicroseconds(GetMicroseconds()) {
    AddRef();
    SetTraceName(String());
}

void TraceHook::SetFlag(Flag flag, bool isOn) {
    if (isOn)
        flags |= flag;
    else
        flags &= ~flag;
}

void TraceHook::SetTraceName(const String& name) {
    const String newName = name.IsEmpty() ? "RVKTrace.txt" : name;
    std::lock_guard lock(mutex);
    // The same name must not close the file, since opening it again would empty it.
    if (newName.EqualsNoCase(traceName))
        return;
    traceName = newName;
    path = GetStandardFolder(StandardDirectoryKind::AppData);
    if (!path.IsEmpty())
        path += u"/PLOQ Company/" + newName;
    if (file >= 0)
        close(std::exchange(file, -1));
}

void TraceHook::Write(const String& text, bool newLine) {
    // Verbose is left out because it is no output: alone it writes nothing.
    const unsigned outputs = GetFlags() & (ToDebugger | ToFile | Keep);
    if (outputs == 0)
        return;
    std::lock_guard lock(mutex);
    const std::uint64_t now = GetMicroseconds();
    String entry;
    if (newLine) {
        entry = "Elapsed(";
        entry.AppendUInt64((now - startMicroseconds) / 1000);
        entry += ") ";
    }
    entry += text;
    AString bytes = entry.ToAscii();
    if (newLine)
        bytes += "\r\n";

    if (outputs & ToDebugger)
        WriteAll(STDERR_FILENO, bytes);
    if (outputs & Keep)
        keptEntries.PushBack(entry + "\r\n");
    if (outputs & ToFile)
        WriteToFile(bytes);
    // Moves the start on by the time spent here. With a start of 0, an entry written from 5000 to
    // 7000 moves it to 2000, and one at 8000 then shows 6 ms.
    if (newLine)
        startMicroseconds += GetMicroseconds() - now;
}

void TraceHook::WriteToFile(const AString& entry) {
    // After a failure `file` stays -1, so the next entry tries again.
    if (file < 0)
        file = OpenFile();
    if (file >= 0)
        WriteAll(file, entry);
}

int TraceHook::OpenFile() const {
    if (path.IsEmpty())
        return -1;
    const std::filesystem::path native = path.ToUTF8().Data();
    std::error_code problem;
    std::filesystem::create_directories(native.parent_path(), problem);
    // Opened without O_TRUNC, because the file may be emptied only once the lock is held. A
    // failure to create the folder shows up here too.
    const int opened = open(native.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0666);
    if (opened < 0)
        return -1;
    // The file belongs to whoever opened it first, so that a second instance doesn't empty it under the first.
    const bool isTaken = flock(opened, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    if (isTaken || ftruncate(opened, 0) != 0) {
        close(opened);
        return -1;
    }
    return opened;
}

String TraceHook::GetKeptText() {
    std::lock_guard lock(mutex);
    String text;
    for (const String& entry : keptEntries)
        text += entry;
    // The entries are joined into one, so a later call returns this text again with the newer
    // entries behind it.
    keptEntries.Clear();
    keptEntries.PushBack(text);
    return text;
}

void TraceLine(const String& text, bool newLine) {
    TraceHook::Instance().Write(text, newLine);
}

void TraceVerbose(const String& text, bool newLine) {
    if (IsTraceVerbose())
        TraceLine(text, newLine);
}

bool IsTraceVerbose() {
    return TraceHook::Instance().HasFlag(TraceHook::Verbose);
}
}
