#include "ModelFiles/LDrawAssemblyFinder.h"
#include <memory>
#include <numeric>
#include <queue>
#include <vector>

namespace PLOQ {
static constexpr unsigned None = ~0u;

// Where the parts of one name would have an assembly's reference point, if they were a certain member of it. Answers
// which of those that are left is nearest to a place; a balanced tree, cut along x, y and z in turn.
class PointTree {
public:
    struct Point {
        Vector3 place;
        unsigned item; // in the bag
    };

    explicit PointTree(std::vector<Point> all) : points(std::move(all)), left(points.size()), isGone(points.size()) {
        Sort(0, points.size(), 0);
    }

    // The nearest item for which `isFree` answers true, the first in the bag among equals; None without one.
    template <class IsFree>
    unsigned FindNearest(const Vector3& place, const IsFree& isFree, float& distanceSquared) const {
        Search<IsFree> search{place, isFree};
        search.Visit(*this, 0, points.size(), 0);
        distanceSquared = search.best;
        return search.item;
    }
    void Remove(const Vector3& place, unsigned item) { Remove(place, item, 0, points.size(), 0); }

private:
    static float Axis(const Vector3& v, int axis) { return v.Data()[axis]; }
    static int NextAxis(int axis) { return (axis + 1) % 3; }
    static bool IsBefore(const Point& a, const Point& b, int axis) {
        const float x = Axis(a.place, axis), y = Axis(b.place, axis);
        return x != y ? x < y : a.item < b.item;
    }

    void Sort(std::size_t from, std::size_t to, int axis) {
        if (to - from == 0)
            return;
        const std::size_t middle = (from + to) / 2;
        std::nth_element(points.begin() + from, points.begin() + middle, points.begin() + to,
                         [axis](const Point& a, const Point& b) { return IsBefore(a, b, axis); });
        left[middle] = to - from;
        Sort(from, middle, NextAxis(axis));
        Sort(middle + 1, to, NextAxis(axis));
    }

    void Remove(const Vector3& place, unsigned item, std::size_t from, std::size_t to, int axis) {
        const Point removed{place, item};
        while (from != to) {
            const std::size_t middle = (from + to) / 2;
            --left[middle];
            if (points[middle].item == item) {
                isGone[middle] = true;
                return;
            }
            if (IsBefore(removed, points[middle], axis))
                to = middle;
            else
                from = middle + 1;
            axis = NextAxis(axis);
        }
    }

    template <class IsFree> struct Search {
        const Vector3& place;
        const IsFree& isFree;
        float best = MaxFloat;
        unsigned item = None;

        void Visit(const PointTree& tree, std::size_t from, std::size_t to, int axis) {
            if (from == to)
                return;
            const std::size_t middle = (from + to) / 2;
            if (tree.left[middle] == 0)
                return;
            const Point& point = tree.points[middle];
            const float beyond = Axis(place, axis) - Axis(point.place, axis);
            const bool nearLow = beyond < 0;
            VisitSide(tree, nearLow, from, middle, to, axis);
            if (!tree.isGone[middle] && isFree(point.item)) {
                const float distance = Vector3::DistanceSquared(point.place, place);
                if (distance < best || (distance == best && point.item < item)) {
                    best = distance;
                    item = point.item;
                }
            }
            if (beyond * beyond <= best)
                VisitSide(tree, !nearLow, from, middle, to, axis);
        }
        void VisitSide(const PointTree& tree, bool low, std::size_t from, std::size_t middle, std::size_t to,
                       int axis) {
            Visit(tree, low ? from : middle + 1, low ? middle : to, NextAxis(axis));
        }
    };

    std::vector<Point> points;
    // How many points the subtree below each one still has.
    std::vector<std::size_t> left;
    std::vector<bool> isGone;
};

// One assembly of the mapping, with the places at which each loose part would have its reference point.
class MappedAssembly {
public:
    MappedAssembly(const LdrawMapXMLLoader::Assembly& assembly, const LDrawAssemblyFinder::Bag& bag);

    const LdrawMapXMLLoader::Assembly& mapped;
    struct Member {
        BasicMap<unsigned, Vector3> places; // by item
        std::unique_ptr<PointTree> tree;
    };
    std::vector<Member> members;
};

// The best set of items for an assembly whose place is told by one of them.
struct Candidate {
    float cost;
    unsigned anchor;
    unsigned assembly;
    std::vector<unsigned> items;

    // A priority queue gives the greatest first, and we want the cheapest; then the order of the bag.
    friend bool operator<(const Candidate& a, const Candidate& b) {
        if (a.cost != b.cost)
            return a.cost > b.cost;
        return a.anchor != b.anchor ? a.anchor > b.anchor : a.assembly > b.assembly;
    }
};

MappedAssembly::MappedAssembly(const LdrawMapXMLLoader::Assembly& assembly, const LDrawAssemblyFinder::Bag& bag)
    : mapped(assembly), members(assembly.parts.Size()) {
    for (unsigned i = 0; i < members.size(); ++i) {
        Matrix3D toAssembly;
        std::vector<PointTree::Point> points;
        if (toAssembly.Invert(assembly.parts[i].matrix)) {
            for (unsigned item = 0; item < bag.Size(); ++item) {
                if (bag[item].second != assembly.parts[i].name)
                    continue;
                const Matrix3D placement = bag[item].first->transformation * toAssembly;
                points.push_back({placement.TransformPoint(assembly.translation), item});
                members[i].places[item] = points.back().place;
            }
        }
        members[i].tree = std::make_unique<PointTree>(std::move(points));
    }
}

// False when too few parts are left.
static bool FindBestItems(const MappedAssembly& assembly, Candidate& candidate) {
    const Vector3* anchor = nullptr;
    for (const MappedAssembly::Member& member : assembly.members) {
        const auto place = member.places.find(candidate.anchor);
        if (place != member.places.end()) {
            anchor = &place->second;
            break;
        }
    }
    if (!anchor)
        return false;
    candidate.cost = 0;
    candidate.items.clear();
    const auto isFree = [&](unsigned item) {
        return std::find(candidate.items.begin(), candidate.items.end(), item) == candidate.items.end();
    };
    for (const MappedAssembly::Member& member : assembly.members) {
        float distanceSquared;
        const unsigned item = member.tree->FindNearest(*anchor, isFree, distanceSquared);
        if (item == None)
            return false;
        candidate.items.push_back(item);
        candidate.cost += distanceSquared;
    }
    return candidate.cost < 1000000000;
}

bool LDrawAssemblyFinder::IsMember(const LdrawMapXMLLoader::Assemblies& assemblies, const String& name) {
    for (const auto& [assemblyName, assembly] : assemblies)
        for (const LdrawMapXMLLoader::AssemblyPart& part : assembly.parts)
            if (part.name == name)
                return true;
    return false;
}

BasicArray<String> LDrawAssemblyFinder::Regroup(const Bag& bag, StorageScene::Rigid& group) const {
    std::vector<MappedAssembly> mapped;
    for (const auto& [name, assembly] : assemblies)
        mapped.emplace_back(assembly, bag);

    std::priority_queue<Candidate> candidates;
    const auto consider = [&](Candidate candidate) {
        if (FindBestItems(mapped[candidate.assembly], candidate))
            candidates.push(std::move(candidate));
    };
    for (unsigned anchor = 0; anchor < bag.Size(); ++anchor)
        for (unsigned assembly = 0; assembly < mapped.size(); ++assembly)
            consider({0, anchor, assembly, {}});

    std::vector<bool> isTaken(bag.Size());
    while (!candidates.empty()) {
        Candidate best = candidates.top();
        candidates.pop();
        if (isTaken[best.anchor])
            continue;
        // With fewer parts left an assembly never becomes cheaper, so a stale candidate may be renewed when its turn
        // comes.
        if (std::any_of(best.items.begin(), best.items.end(), [&](unsigned item) { return isTaken[item]; })) {
            consider(std::move(best));
            continue;
        }
        const RefPointer<StorageScene::Assembly> assembly(new StorageScene::Assembly);
        assembly->designID = mapped[best.assembly].mapped.id;
        std::sort(best.items.begin(), best.items.end());
        for (const unsigned item : best.items) {
            const auto& part = bag[item].first;
            part->assembly = assembly;
            assembly->parts.PushBack(part.Get());
            group.parts.PushBack(part);
            isTaken[item] = true;
            for (MappedAssembly& each : mapped)
                for (MappedAssembly::Member& member : each.members)
                    if (const auto place = member.places.find(item); place != member.places.end())
                        member.tree->Remove(place->second, item);
        }
    }
    BasicArray<String> leftOver;
    for (unsigned item = 0; item < bag.Size(); ++item)
        if (!isTaken[item])
            leftOver.PushBack(bag[item].second);
    return leftOver;
}
}
