#pragma once
#include "Foundation/Vector3.h"
#include "Foundation/Version.h"
#include <span>

namespace PLOQ {
// What became of designs that the catalogue has retired or changed, so that old models still open as they were built.
// Each special case is a row in one of these tables; an empty table only switches its case off.

// Models name `retired`; since then it is `successor`.
struct DesignReplacement {
    unsigned retired, successor;
};

// The geometry of a design was drawn anew around another origin. Parts of older files are turned about their x axis and
// moved, in their own frame.
struct PlacementCorrection {
    unsigned designID;
    Version version; // of the brick set that the file was made with; see the tables
    float angleDegrees;
    Vector3 translation;
};

// Version 5 files. Corrections concern brick sets up to and including their version.
std::span<const DesignReplacement> DesignReplacements5();
std::span<const PlacementCorrection> PlacementCorrections5();
// Version 4 files. Corrections concern brick sets before their version.
std::span<const DesignReplacement> DesignReplacements4();
std::span<const PlacementCorrection> PlacementCorrections4();

// Version 3 files: what a part of an old design becomes.
struct PartConversion3 {
    // A further part beside the old one, in its frame and its material: turned first, then moved.
    struct ExtraPart {
        unsigned designID = 0; // 0: none
        Vector3 axis = {0, 1, 0};
        float angleDegrees = 0;
        Vector3 translation;
    };
    unsigned legacyDesignID;
    unsigned successor = 0; // 0: the design stays
    // Turns the part in its own frame.
    Vector3 axis = {0, 1, 0};
    float angleDegrees = 0;
    // Of the body and of surface 1; 0 for the body: both stay.
    unsigned materials[2] = {};
    ExtraPart extras[2] = {};
};
std::span<const PartConversion3> PartConversions3();

// A part of an old assembly becomes all parts of one of today's, placed by its key design; or, without an assembly, one
// part of the key design.
struct AssemblyConversion3 {
    // How the new parts of one design look. Without a row that fits, a part gets no material.
    struct Look {
        unsigned designID = 0;        // 0: no row
        unsigned whenMaterial = 0;    // only where the old part has this material; 0: always
        unsigned material = 0;        // 0: that of the old part
        unsigned surfaceMaterial = 0; // of surface 1; 0: none
        unsigned decoration = 0;      // on surface 1; 0: none
    };
    unsigned legacyDesignID;
    unsigned assemblyID; // 0: no assembly
    unsigned keyDesignID;
    Look looks[8];
};
std::span<const AssemblyConversion3> AssemblyConversions3();

// Two designs that old files hold as separate parts, one standing on the other, and that are one assembly today.
struct PairedAssembly3 {
    unsigned assemblyID, upperDesignID, lowerDesignID;
    float lowerHeight; // where the upper one stands
};
// Null when there is none.
const PairedAssembly3* GetPairedAssembly3();
}
