#pragma once
#include "Foundation/Containers.h"
#include "Foundation/Object.h"
#include "Foundation/RefPointer.h"
#include "Foundation/String.h"
#include "Foundation/Vector2.h"

namespace PLOQ {
class BitmapMaskFactory;
class Path;

// A picture of numbers from 0 to 255, for BitmapSelectionMask. It stays packed as its file has it: a BMP of 8 bits a
// pixel in run lengths.
class BitmapMask : public Object {
public:
    // Null when the file can't be read or is of another kind. BitmapMaskFactory shares what was loaded before.
    static RefPointer<BitmapMask> Load(const Path& path);
    ~BitmapMask() override;

    const Vector2& GetSize() const { return size; }
    // From the top left corner. 0 outside, and where the file has no pixel.
    std::uint8_t SampleRLE8(const Vector2& point) const;

private:
    friend class BitmapMaskFactory;
    BitmapMask() = default;

    Vector2 size;
    AString runs;
    // Where it is shared, if it is.
    RefPointer<BitmapMaskFactory> factory;
    String key;
};

// Loads each mask once, for as long as somebody holds it. Main thread only.
class BitmapMaskFactory : public Object {
public:
    static RefPointer<BitmapMaskFactory> Instance();

    // Null when it can't be loaded. Paths are compared without regard to letter case.
    RefPointer<BitmapMask> Get(const Path& path);

private:
    friend class BitmapMask;

    BasicMap<String, BitmapMask*, StringCaseInsensitiveLess<String>> masks;
};
}
