#pragma once
#include "Storage/MonolithTree.h"
#include "Storage/QarrChunk.h"

namespace PLOQ {
// An open QAR archive: its chunks, and the tree that names them.
//
// Made for much reading and little writing: every change moves what lies behind it in the file. Whoever has many files
// to add writes a new archive with PackQar.
class QarrStorageVolume : public Object {
public:
    explicit QarrStorageVolume(const RefPointer<File>& archive) : archive(archive) {}

    // First of all. False when the file is no QAR archive, or a damaged one.
    [[nodiscard]] bool Mount();
    bool IsWritable() const { return archive->GetMode().write; }
    MonolithTreeDirectory& GetTop() { return top; }
    QarrChunk& GetTopContent() { return *topContent; }

    // An archive that can't be written shows everything in it as protected.
    StorageAttributes GetAttributes(const MonolithTreeEntry& entry) const;
    // Both are false when that can't be changed.
    bool SetAttributes(MonolithTreeEntry& entry, const StorageAttributes& attributes);
    bool SetTimes(MonolithTreeEntry& entry, const FileTimes& times);

    // The tree is written back once for several changes, at the latest when a file closes.
    void MarkChanged() { isChanged = true; }
    [[nodiscard]] bool Commit();

private:
    bool ReadArchiveHeader(QarrChunk& header);
    bool ReadTree();

    const RefPointer<File> archive;
    std::unique_ptr<QarrChunk> chunks;
    QarrChunk* topContent = nullptr;
    QarrChunk* treeChunk = nullptr;
    MonolithTreeDirectory top;
    bool isLittleEndian = false; // the tree alone
    bool isChanged = false;
};
}
