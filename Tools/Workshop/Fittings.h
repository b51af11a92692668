#pragma once
#include "Connectivity/LineConnectionRules.h"
#include "Workshop/FaceGrid.h"

// Shapes with their connections: what bodies are fitted out with.
namespace PLOQ::Workshop {
inline constexpr double Knob = 0.8; // from one to the next
// Four knobs reach 0.566 + 0.23 from their middle: just inside a round brick of 2 x 2.
inline constexpr double KnobRadius = 0.23, KnobHeight = 0.16;
inline constexpr double HighBody = 0.96, LowBody = 0.32;
inline constexpr double Wall = 0.12;

// `first`: the middle of the first knob's foot, the face looking along y.
enum class KnobKind { Solid, Hollow };
void AddKnobs(Workbench&, const FaceGrid&, const Placement& first, double radius = KnobRadius,
              KnobKind = KnobKind::Solid);

// Hollows out the lower side under the knobs that begin at `first`, with tubes or pins in it.
enum class Hollow { Square, Round };
void AddUnderside(Workbench&, const FaceGrid&, Vec first, double depth, Hollow = Hollow::Square);
// Only the connection and the tubes, as far as they stand within a radius.
void AddTubes(Workbench&, const FaceGrid&, Vec first, double height, double within, FaceKind = FaceKind::Underside);

// Holes run along y from the frame's origin.
enum class Rim { None, Stepped };
void AddPinHole(Workbench&, const Placement& along, double length, Rim);
void AddCrossHole(Workbench&, const Placement& along, double length);

// The attributes of a connection that runs along a line.
Workbench::Attributes LineAttributes(int type, double length, bool isStartCapped = false, bool isEndCapped = false);
// Exactly this box bumps into others: for walls too thin to get one by themselves.
void AddBlock(Workbench&, Vec low, Vec high);
// Runs along y, for slim things that turn in holes.
CollisionVolume MakeCapsule(const Placement& along, double length, double radius);
}
