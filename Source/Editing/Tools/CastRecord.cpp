/*
 * Passes the values of each cast step through one file, which either stores them or supplies
 * stored ones. A step runs from BeginStep through Exchange to EndStep, and all its bytes go
 * through ExchangeBytes. A closed record lets them pass unchanged, so the cast makes the same
 * calls in every state.
 */
#include "Editing/Tools/CastRecord.h"
#include "Foundation/TraceHook.h"
#include "Storage/File.h"
#include <bit>
#include <cstring>

namespace PLOQ {
// Values are stored as they lie in memory, so the byte order of the file is that of the machine.
static_assert(std::endian::native == std::endian::little);
static constexpr char Header[8] = "CSCU002";

CastRecord::CastRecord() = default;

CastRecord::~CastRecord() = default;

bool CastRecord::StartRecording(File& opened) {
    StopRecordReplay();
    if (!opened.Write(sizeof Header, Header))
        return false;
    file = &opened;
    return true;
}

bool CastRecord::StartReplay(File& opened, ReplayListener& replayListener) {
    StopRecordReplay();
    char header[sizeof Header];
    if (!opened.Read(sizeof header, header) || std::memcmp(header, Header, sizeof Header) != 0)
        return false;
    file = &opened;
    listener = &replayListener;
    return true;
}

void CastRecord::StopRecordReplay() {
    // Without the cut, a longer file written over would keep old steps at its end.
    if (IsOpen() && !IsReplaying() && !(file->SetSize(file->GetPosition()) && file->Flush()))
        TraceLine("The record of casts could not be written");
    file = nullptr;
    listener = nullptr;
    stepCounter = 0;
}

void CastRecord::FinishReplay(bool wasReadWhole) {
    // StopRecordReplay clears listener, so it is remembered here for the call afterwards.
    ReplayListener& told = *listener;
    StopRecordReplay();
    told.OnReplayFinished(wasReadWhole);
}

bool CastRecord::ExchangeBytes(void* bytes, std::size_t count) {
    if (IsReplaying() && !file->Read(count, bytes)) {
        FinishReplay(false);
        return false;
    }
    // The cast goes on without a record.
    if (IsOpen() && !IsReplaying() && !file->Write(count, bytes))
        StopRecordReplay();
    return true;
}

bool CastRecord::BeginStep(Step kind) {
    Step recorded = kind;
    if (!Exchange(recorded))
        return false;
    // Only a replay can differ here, since recording leaves the value as it was.
    if (recorded != kind)
        FinishReplay(false);
    return recorded == kind;
}

bool CastRecord::EndStep(const Matrix3D& result, unsigned flags) {
    // A replay overwrites what it exchanges, so copies are passed and result stays for the
    // comparison.
    Matrix3D recorded = result;
    unsigned recordedFlags = flags;
    if (!Exchange(recorded, recordedFlags))
        return false;
    const int step = stepCounter++;
    if (IsReplaying() && (recordedFlags != flags || recorded != result))
        listener->OnReplayMismatch(step, recordedFlags, flags, recorded, result);
    // Asked again, because the listener may have stopped the replay during OnReplayMismatch.
    if (IsReplaying() && file->GetPosition() == file->GetSize())
        FinishReplay(true);
    return true;
}
}
