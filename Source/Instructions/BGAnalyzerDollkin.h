#pragma once
#include "Instructions/BIAnalyzer.h"

namespace PLOQ {
// Finds small figures: a torso with a head and an arm, and what else it wears and holds. The designs stand in
// GuideDesigns.h.
class BGAnalyzerDollkin : public BIAnalyzer {
public:
    BGAnalyzerDollkin() : BIAnalyzer("Dollkin", 1) {}
    void Analyze(const BIGraph& graph, BIAnalysis& analysis) const override;

protected:
    virtual bool IsTorso(const BIBrick& part) const;
    virtual bool IsHead(const BIBrick& part) const;
    virtual bool IsArm(const BIBrick& part) const;
    // Whether it passes on what the torso of other figures holds itself.
    virtual bool IsLimb(const BIBrick&) const { return false; }

private:
    class Figure;
};

class BGAnalyzerSkeleton : public BGAnalyzerDollkin {
protected:
    bool IsTorso(const BIBrick& part) const override;
    bool IsHead(const BIBrick& part) const override;
    bool IsArm(const BIBrick& part) const override;
    bool IsLimb(const BIBrick& part) const override;
};
}
