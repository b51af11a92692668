#pragma once
#include "Instructions/BIGraph.h"

namespace PLOQ {
class BIBrickRepository;
class BIProgress;

// One search for substeps, and what it has found so far.
struct BIAnalysis {
    BIBrickRepository& repository;
    const BIProgress& progress;
    BasicSet<BIBrickSubstep*> substeps = {};
};

// Looks for one kind of thing that is best put together by itself. Its weight scales the scores of what it finds. When
// two analyzers find the same, it belongs to the first.
class BIAnalyzer {
public:
    BIAnalyzer(const char* newName, float newWeight) : name(newName), weight(newWeight) {}
    virtual ~BIAnalyzer() = default;

    const char* GetName() const { return name; }
    float GetWeight() const { return weight; }
    // Whether the rest of a substep stays one when some of it is taken away.
    virtual bool AreSubstepsReducible() const { return false; }

    // The graph hangs together. Ends early when the work is cancelled.
    virtual void Analyze(const BIGraph& graph, BIAnalysis& analysis) const = 0;

    // The weight of a substep that is only taken when nothing else can be.
    static constexpr float LastResort = 0;
    // Null when the number of primitives is out of range.
    BIBrickSubstep* MakeSubstep(const BIPrimitiveSet& primitives, BIAnalysis& analysis, unsigned minimum = 2,
                                unsigned maximum = ~0u, float substepWeight = 1) const;

private:
    const char* name;
    float weight;
};

// Finds nothing. It owns the pieces of a model that are not connected with each other.
class BIAnalyzerSeparation : public BIAnalyzer {
public:
    BIAnalyzerSeparation() : BIAnalyzer("Separation", 1) {}
    void Analyze(const BIGraph&, BIAnalysis&) const override {}
};

// An analyzer that finds nothing smaller than a minimum of primitives.
class BIAnalyzerWithMinimum : public BIAnalyzer {
protected:
    BIAnalyzerWithMinimum(const char* newName, unsigned newMinimum, float newWeight)
        : BIAnalyzer(newName, newWeight), minimum(newMinimum) {}

    const unsigned minimum;
};

// The user's groups, as far as they hang together.
class BIAnalyzerGroups : public BIAnalyzerWithMinimum {
public:
    BIAnalyzerGroups(unsigned newMinimum, float newWeight) : BIAnalyzerWithMinimum("Groups", newMinimum, newWeight) {}
    void Analyze(const BIGraph& graph, BIAnalysis& analysis) const override;
};

// Chains of primitives that are all joined in one direction, such as what is stacked on the side of a model.
class BIAnalyzerDirection : public BIAnalyzerWithMinimum {
public:
    BIAnalyzerDirection(unsigned newMinimum, float newWeight)
        : BIAnalyzerWithMinimum("Direction", newMinimum, newWeight) {}
    bool AreSubstepsReducible() const override { return true; }
    void Analyze(const BIGraph& graph, BIAnalysis& analysis) const override;
};

// A brick with all that hangs under it, such as a ceiling with its lamp, which can't get there past the floor.
class BIAnalyzerHanging : public BIAnalyzerWithMinimum {
public:
    BIAnalyzerHanging(unsigned newMinimum, float newWeight) : BIAnalyzerWithMinimum("Hanging", newMinimum, newWeight) {}
    bool AreSubstepsReducible() const override { return true; }
    void Analyze(const BIGraph& graph, BIAnalysis& analysis) const override;
};

// What moves as one body.
class BIAnalyzerRigid : public BIAnalyzerWithMinimum {
public:
    BIAnalyzerRigid(unsigned newMinimum, float newWeight) : BIAnalyzerWithMinimum("Rigid", newMinimum, newWeight) {}
    void Analyze(const BIGraph& graph, BIAnalysis& analysis) const override;
};

// What hangs on the rest by a single primitive.
class BIAnalyzerArticulation : public BIAnalyzerWithMinimum {
public:
    BIAnalyzerArticulation(unsigned newMinimum, float newWeight)
        : BIAnalyzerWithMinimum("Articulation", newMinimum, newWeight) {}
    void Analyze(const BIGraph& graph, BIAnalysis& analysis) const override;
};
}
