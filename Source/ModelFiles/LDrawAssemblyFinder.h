#pragma once
#include "ModelFiles/LdrawMapXMLLoader.h"
#include "ModelFiles/StorageScene.h"

namespace PLOQ {
// Finds out which loose parts of an LDraw file are what the catalogue has as one assembly: those whose reference points
// meet best. Assemblies are made one after another, the tightest first.
class LDrawAssemblyFinder {
public:
    using Bag = BasicArray<Pair<RefPointer<StorageScene::Part>, String>>;

    explicit LDrawAssemblyFinder(const LdrawMapXMLLoader::Assemblies& mapped) : assemblies(mapped) {}

    static bool IsMember(const LdrawMapXMLLoader::Assemblies& assemblies, const String& name);

    // Puts the parts of every assembly that is complete into the group. Answers the names of those that are left.
    BasicArray<String> Regroup(const Bag& bag, StorageScene::Rigid& group) const;

private:
    const LdrawMapXMLLoader::Assemblies& assemblies;
};
}
