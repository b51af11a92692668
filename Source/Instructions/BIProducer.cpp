/*
 * Finds the groups of primitives that can be built on their own. The input is split into connected
 * components, and a graph of each piece goes through the analyzers in the order of the
 * constructor. They share one BIAnalysis, which gathers their substeps, so a cancel still returns
 * what has been gathered.
 */
#include "Instructions/BIProducer.h"
#include "Instructions/BGAnalyzerDollkin.h"
#include "Instructions/BIProgress.h"

namespace PLOQ {
BIProducer::BIProducer() {
    analyzers.PushBack(std::make_unique<BIAnalyzerGroups>(2, 1.0f));
    analyzers.PushBack(std::make_unique<BIAnalyzerDirection>(2, 0.8f));
    analyzers.PushBack(std::make_unique<BIAnalyzerHanging>(2, 0.8f));
    // Taken right after its push, while it is the last. The array owns it through a unique_ptr, so
    // growth moves that pointer and not the analyzer.
    hanging = analyzers.Back().get();
    analyzers.PushBack(std::make_unique<BIAnalyzerRigid>(3, 0.6f));
    // All three find the same; the larger it is, the earlier it gets an owner.
    analyzers.PushBack(std::make_unique<BIAnalyzerArticulation>(11, 0.5f));
    analyzers.PushBack(std::make_unique<BIAnalyzerArticulation>(7, 0.3f));
    analyzers.PushBack(std::make_unique<BIAnalyzerArticulation>(4, 0.1f));
    analyzers.PushBack(std::make_unique<BGAnalyzerDollkin>());
    analyzers.PushBack(std::make_unique<BGAnalyzerSkeleton>());
}

BasicSet<BIBrickSubstep*> BIProducer::Produce(const BIPrimitiveSet& primitives, BIBrickRepository& repository,
                                              BIProgress& progress) const {
    BIAnalysis analysis{repository, progress};
    const BasicArray<BIPrimitiveSet> pieces = SplitIntoComponents(primitives);
    // Counts the split. With 9 analyzers a single piece gives 10 advances, which is what
    // GetAnalyzerCount returns.
    progress.AdvanceProgress();
    for (const BIPrimitiveSet& piece : pieces) {
        // A single piece is the whole input, which needs no separating.
        if (pieces.Size() > 1 && !progress.IsCancelled())
            separation.MakeSubstep(piece, analysis);
        const BIGraph graph(piece);
        for (const std::unique_ptr<BIAnalyzer>& analyzer : analyzers) {
            if (progress.IsCancelled())
                return analysis.substeps;
            analyzer->Analyze(graph, analysis);
            progress.AdvanceProgress();
        }
    }
    return analysis.substeps;
}

BasicSet<BIBrickSubstep*> BIProducer::ProduceHanging(const BIPrimitiveSet& primitives, BIBrickRepository& repository,
                                                     const BIProgress& progress) const {
    BIAnalysis analysis{repository, progress};
    hanging->Analyze(BIGraph(primitives), analysis);
    return analysis.substeps;
}
}
