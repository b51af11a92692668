#pragma once
#include "Foundation/Containers.h"
#include "Foundation/Version.h"
#include "Settings/ElementHandlerStack.h"

namespace PLOQ {
class File;

// The sets of bricks that are newer than the installed one.
struct BrickUpdates {
    // The archive of each set: a plain file name.
    BasicMap<Version, String> files;
    // One of them replaces all bricks; those that the list names before it are left out.
    bool isFullUpdate = false;
};

// Reads "BrickVersion.xml":
//
//     <BrickSets><BrickSet version="6.1" fullUpdate="yes"><File name="bricks6.qar"/></BrickSet></BrickSets>
class BrickVersionLoaderXML {
public:
    // False when the file can't be read or is no XML; what was found until then stays in `updates`.
    [[nodiscard]] static bool Load(File& file, const Version& installed, BrickUpdates& updates);

private:
    BrickVersionLoaderXML(const Version& installed, BrickUpdates& found)
        : installedVersion(installed), updates(found) {}

    void OnRootStart(const char* name, const char** attributes);
    void OnBrickSetStart(const char* name, const char** attributes);
    void OnFileStart(const char* name, const char** attributes);

    const Version installedVersion;
    BrickUpdates& updates;
    Version setVersion;
    bool setFullUpdate = false;
    ElementHandlerStack<BrickVersionLoaderXML> levels{*this};
};
}
