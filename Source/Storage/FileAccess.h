#pragma once

namespace PLOQ {
// What a file is opened for, and what others may do with it meanwhile. An opening that doesn't suit the ones before it
// fails, whichever protocol the file belongs to. Mostly one of the three below will do.
struct FileAccess {
    bool read : 1 = false;
    bool write : 1 = false;
    bool shareRead : 1 = false;  // others may read while this one is open
    bool shareWrite : 1 = false; // others may write while this one is open

    static const FileAccess Reading; // beside other readers
    static const FileAccess Writing; // to read and write, beside readers that put up with it
    static const FileAccess Alone;   // to read and write, with nobody beside
};
inline constexpr FileAccess FileAccess::Reading{.read = true, .shareRead = true};
inline constexpr FileAccess FileAccess::Writing{.read = true, .write = true, .shareRead = true};
inline constexpr FileAccess FileAccess::Alone{.read = true, .write = true};

// What to do when ...
enum class IfMissing { Fail, Create };  // ... the element isn't there; folders on the way to it are created too
enum class IfExists { Fail, Replace };  // ... the target is there already
enum class ReadOnly { Keep, Override }; // ... an element that would change or go is protected
}
