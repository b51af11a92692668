#pragma once
#include "Foundation/AutoPointer.h"
#include "Foundation/Object.h"
#include <cstdint>

namespace PLOQ {
// A block of bytes in memory that is passed on counted, such as an image file read whole.
class DataStreamInterface : public virtual Object {
public:
    virtual std::uint8_t* GetData() const = 0;
    virtual unsigned GetSize() const = 0;
};

// Deletes the bytes at its end when it owns them; else they must outlive it.
class DataStream : public DataStreamInterface {
public:
    using Ownership = AutoPointer<std::uint8_t>::Ownership;

    DataStream(std::uint8_t* bytes, unsigned byteCount, Ownership ownership)
        : data(bytes, ownership), size(byteCount) {}

    std::uint8_t* GetData() const override { return data.Get(); }
    unsigned GetSize() const override { return size; }
    // An encoder is given a stream as large as its output can become, and tells here how much it wrote.
    void SetSize(unsigned byteCount) { size = byteCount; }

private:
    AutoPointer<std::uint8_t> data;
    unsigned size;
};
}
