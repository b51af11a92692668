#pragma once
#include "Foundation/Matrix3D.h"
#include "Foundation/RefPointer.h"
#include <cstdint>
#include <type_traits>

namespace PLOQ {
class File;

// A file of the steps of a ClickStickCastUtility, with which developers see whether the same steps still have the same
// results. It is being written, being replayed, or closed.
//
// "CSCU002" and a 0, then the steps, with no count and no end mark. Numbers have 32 bits and are little-endian.
//
//     "10D3", transform; result, flags
//     "20D2", origin, direction, length, cast box, ground offset, cast mode, cast depth, correction,
//             orientation, grab offset, hit point, candidate; result, flags
class CastRecord {
public:
    class ReplayListener {
    public:
        virtual ~ReplayListener() = default;
        // The record is closed by then.
        virtual void OnReplayFinished(bool /*wasReadWhole*/) {}
        virtual void OnReplayMismatch(int /*step*/, unsigned /*recordedFlags*/, unsigned /*flags*/,
                                      const Matrix3D& /*recorded*/, const Matrix3D& /*computed*/) {}
    };

    CastRecord();
    ~CastRecord();

    // Both are false when the header can't be written, or isn't there. The listener outlives the replay.
    [[nodiscard]] bool StartRecording(File& opened);
    [[nodiscard]] bool StartReplay(File& opened, ReplayListener& replayListener);
    // A recording is cut off behind its last step.
    void StopRecordReplay();
    bool IsOpen() const { return file != nullptr; }
    bool IsReplaying() const { return listener != nullptr; }

    // The rest is for the cast: each writes its values, or replaces them with those that were written, or does nothing.
    // False when a replay can't be read; that is its end.
    enum class Step : std::uint32_t { Transform = 0x33443031, Ray = 0x32443032 };
    [[nodiscard]] bool BeginStep(Step kind);
    template <class... Values> [[nodiscard]] bool Exchange(Values&... values) {
        static_assert((std::is_trivially_copyable_v<Values> && ...));
        return (ExchangeBytes(&values, sizeof values) && ...);
    }
    // A replay compares.
    [[nodiscard]] bool EndStep(const Matrix3D& result, unsigned flags);

private:
    bool ExchangeBytes(void* bytes, std::size_t count);
    void FinishReplay(bool wasReadWhole);

    RefPointer<File> file;
    ReplayListener* listener = nullptr;
    int stepCounter = 0;
};
}
