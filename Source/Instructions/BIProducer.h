#pragma once
#include "Instructions/BIAnalyzer.h"
#include <memory>

namespace PLOQ {
// Owns the analyzers, and runs them in their order. It must outlive the substeps that they find.
class BIProducer {
public:
    BIProducer();

    // How often a piece that hangs together is analyzed.
    unsigned GetAnalyzerCount() const { return analyzers.Size() + 1; }

    // All that could be put together by itself among these primitives. It is in the repository afterwards. After a
    // cancel: what had been found by then.
    BasicSet<BIBrickSubstep*> Produce(const BIPrimitiveSet& primitives, BIBrickRepository& repository,
                                      BIProgress& progress) const;
    // Only what BIAnalyzerHanging finds, without which there may be no way. The primitives hang together.
    BasicSet<BIBrickSubstep*> ProduceHanging(const BIPrimitiveSet& primitives, BIBrickRepository& repository,
                                             const BIProgress& progress) const;

private:
    BIAnalyzerSeparation separation;
    BasicArray<std::unique_ptr<BIAnalyzer>> analyzers;
    const BIAnalyzer* hanging; // one of them
};
}
