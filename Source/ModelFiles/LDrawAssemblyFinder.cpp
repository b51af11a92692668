#include "ModelFiles/LDrawAssemblyFinder.h"
#include "Foundation/BoundingBox.h"
#include <memory>
#include <queue>
#include <vector>

namespace PLOQ {
static constexpr unsigned None = ~0u;

// Where the parts of one name would have an assembly's reference point, if they were a certain member of it. Answers
// which of those that are left is nearest to a place; a balanced tree, each part of which is cut across its longest
// side: bricks stand in rows and layers, and a cut along one would part nothing.
class PointTree {
public:
    struct Point {
        Vector3 place;
        unsigned item; // in the bag
        // Of all points below this one and itself: how many are left, where they lie, the first of them in the bag.
        unsigned left = 0;
        BoundingBox box = {};
        unsigned firstItem = None;
        std::uint8_t cutAxis = 0;
        bool isGone = false;
    };

    explicit PointTree(std::vector<Point> all) : points(std::move(all)) { Sort(0, points.size()); }

    // The nearest item for which `isFree` answers true, the first in the bag among equals; None without one.
    template <class IsFree>
    unsigned FindNearest(const Vector3& place, const IsFree& isFree, float& distanceSquared) const {
        Search<IsFree> search{place, isFree};
        search.Visit(*this, 0, points.size());
        distanceSquared = search.best;
        return search.item;
    }
    void Remove(const Vector3& place, unsigned item);
    // Neighbours mostly stand side by side.
    const std::vector<Point>& GetPoints() const { return points; }

private:
    static bool IsBefore(const Point& a, const Point& b, int axis) {
        const float x = a.place.Data()[axis], y = b.place.Data()[axis];
        return x != y ? x < y : a.item < b.item;
    }
    void Sort(std::size_t from, std::size_t to);

    template <class IsFree> struct Search {
        const Vector3& place;
        const IsFree& isFree;
        float best = MaxFloat;
        unsigned item = None;

        bool IsBetter(float distance, unsigned other) const {
            return distance < best || (distance == best && other < item);
        }
        void Visit(const PointTree& tree, std::size_t from, std::size_t to) {
            if (from == to)
                return;
            const std::size_t middle = (from + to) / 2;
            const Point& point = tree.points[middle];
            if (point.left == 0 || !IsBetter(DistanceSquared(point.box), point.firstItem))
                return;
            const float distance = Vector3::DistanceSquared(place, point.place);
            if (!point.isGone && IsBetter(distance, point.item) && isFree(point.item)) {
                best = distance;
                item = point.item;
            }
            const bool isLow = place.Data()[point.cutAxis] <= point.place.Data()[point.cutAxis];
            for (const bool low : {isLow, !isLow})
                Visit(tree, low ? from : middle + 1, low ? middle : to);
        }
        float DistanceSquared(const BoundingBox& box) const {
            const auto clamp = [](float value, float low, float high) { return Max(low, Min(value, high)); };
            return Vector3::DistanceSquared(place, {clamp(place.x, box.minimum.x, box.maximum.x),
                                                    clamp(place.y, box.minimum.y, box.maximum.y),
                                                    clamp(place.z, box.minimum.z, box.maximum.z)});
        }
    };

    std::vector<Point> points;
};

void PointTree::Sort(std::size_t from, std::size_t to) {
    if (from == to)
        return;
    BoundingBox box = BoundingBox::Empty();
    unsigned firstItem = None;
    for (std::size_t i = from; i < to; ++i) {
        box.Expand(points[i].place);
        firstItem = std::min(firstItem, points[i].item);
    }
    const Vector3 size = box.Size();
    const int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
    const std::size_t middle = (from + to) / 2;
    std::nth_element(points.begin() + from, points.begin() + middle, points.begin() + to,
                     [axis](const Point& a, const Point& b) { return IsBefore(a, b, axis); });
    points[middle].left = static_cast<unsigned>(to - from);
    points[middle].box = box;
    points[middle].firstItem = firstItem;
    points[middle].cutAxis = static_cast<std::uint8_t>(axis);
    Sort(from, middle);
    Sort(middle + 1, to);
}

void PointTree::Remove(const Vector3& place, unsigned item) {
    const Point removed{place, item};
    std::size_t from = 0, to = points.size();
    while (from != to) {
        const std::size_t middle = (from + to) / 2;
        Point& point = points[middle];
        --point.left;
        if (point.item == item) {
            point.isGone = true;
            return;
        }
        if (IsBefore(removed, point, point.cutAxis))
            to = middle;
        else
            from = middle + 1;
    }
}

// The loose parts by name: only those of one name can take each other's place in an assembly.
class NamedItems {
public:
    explicit NamedItems(const LDrawAssemblyFinder::Bag& bag) : ofItems(bag.Size()) {
        for (unsigned item = 0; item < bag.Size(); ++item) {
            const unsigned name = names.emplace(bag[item].second, names.Size()).first->second;
            items.resize(names.Size());
            ofItems[item] = {name, static_cast<unsigned>(items[name].size())};
            items[name].push_back(item);
        }
    }

    struct Place {
        unsigned name;
        unsigned index; // among the items of that name
    };
    Place Find(unsigned item) const { return ofItems[item]; }
    // None when no item has the name.
    unsigned GetNumber(const String& name) const {
        const auto found = names.find(name);
        return found == names.end() ? None : found->second;
    }
    const std::vector<unsigned>& GetItems(unsigned name) const { return items[name]; }

private:
    BasicMap<String, unsigned> names;
    std::vector<std::vector<unsigned>> items; // by name
    std::vector<Place> ofItems;
};

// One assembly of the mapping, with the places at which each loose part would have its reference point.
class MappedAssembly {
public:
    MappedAssembly(const LdrawMapXMLLoader::Assembly& assembly, const LDrawAssemblyFinder::Bag& bag,
                   const NamedItems& named);

    const LdrawMapXMLLoader::Assembly& mapped;
    struct Member {
        unsigned name;
        std::vector<Vector3> places; // by index among the items of that name
        std::unique_ptr<PointTree> tree;
        // Of a member that hangs on another: the joint as that one's part sees it.
        std::optional<unsigned> on = {};
        Vector3 jointInOther = {};

        // Null when the item can't be this member.
        const Vector3* Find(const NamedItems::Place& item) const {
            return item.name == name && item.index < places.size() ? &places[item.index] : nullptr;
        }
    };
    std::vector<Member> members;

    // The members by which a loose part tells where the assembly would lie.
    std::vector<const Member*> GetFirstOfEachName() const {
        std::vector<const Member*> first;
        for (const Member& member : members)
            if (!member.on && std::none_of(first.begin(), first.end(),
                                           [&](const Member* other) { return other->name == member.name; }))
                first.push_back(&member);
        return first;
    }
    // Where that is. Null when the item is no member.
    const Vector3* FindAnchor(const NamedItems::Place& item) const {
        for (const Member& member : members)
            if (member.name == item.name && !member.on)
                return member.Find(item);
        return nullptr;
    }
};

// What an assembly would cost whose place is told by one item.
struct Candidate {
    float cost;
    unsigned anchor;
    unsigned assembly;
    unsigned timesPutBack = 0;

    // A priority queue gives the greatest first, and we want the cheapest; then the order of the bag.
    friend bool operator<(const Candidate& a, const Candidate& b) {
        if (a.cost != b.cost)
            return a.cost > b.cost;
        return a.anchor != b.anchor ? a.anchor > b.anchor : a.assembly > b.assembly;
    }
};

MappedAssembly::MappedAssembly(const LdrawMapXMLLoader::Assembly& assembly, const LDrawAssemblyFinder::Bag& bag,
                               const NamedItems& named)
    : mapped(assembly) {
    for (const LdrawMapXMLLoader::AssemblyPart& part : assembly.parts) {
        Member member{named.GetNumber(part.name), {}, nullptr};
        Matrix3D toAssembly;
        std::vector<PointTree::Point> points;
        if (part.on && toAssembly.Invert(assembly.parts[*part.on].matrix)) {
            member.on = part.on;
            member.jointInOther = toAssembly.TransformPoint(part.joint);
        }
        if (member.name != None && toAssembly.Invert(part.matrix))
            for (const unsigned item : named.GetItems(member.name)) {
                const Matrix3D placement = bag[item].first->transformation * toAssembly;
                member.places.push_back(placement.TransformPoint(member.on ? part.joint : assembly.translation));
                points.push_back({member.places.back(), item});
            }
        member.tree = std::make_unique<PointTree>(std::move(points));
        members.push_back(std::move(member));
    }
}

// The best items for the candidate, and its cost. False when too few parts are left.
static bool FindBestItems(const MappedAssembly& assembly, const LDrawAssemblyFinder::Bag& bag, const NamedItems& named,
                          Candidate& candidate, std::vector<unsigned>& items) {
    const Vector3* const anchor = assembly.FindAnchor(named.Find(candidate.anchor));
    if (!anchor)
        return false;
    candidate.cost = 0;
    items.clear();
    const auto isFree = [&](unsigned item) { return std::find(items.begin(), items.end(), item) == items.end(); };
    for (const MappedAssembly::Member& member : assembly.members) {
        float distanceSquared;
        const Vector3 place =
            member.on ? bag[items[*member.on]].first->transformation.TransformPoint(member.jointInOther) : *anchor;
        const unsigned item = member.tree->FindNearest(place, isFree, distanceSquared);
        if (item == None)
            return false;
        items.push_back(item);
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
    const NamedItems named(bag);
    std::vector<MappedAssembly> mapped;
    for (const auto& [name, assembly] : assemblies)
        mapped.emplace_back(assembly, bag, named);

    std::priority_queue<Candidate> candidates;
    std::vector<unsigned> items;
    // Neighbours one after another: their searches take nearly the same way through the trees, which is still in the
    // processor's cache.
    for (unsigned assembly = 0; assembly < mapped.size(); ++assembly)
        for (const MappedAssembly::Member* member : mapped[assembly].GetFirstOfEachName())
            for (const PointTree::Point& point : member->tree->GetPoints())
                if (Candidate candidate{0, point.item, assembly};
                    FindBestItems(mapped[assembly], bag, named, candidate, items))
                    candidates.push(candidate);

    std::vector<bool> isTaken(bag.Size());
    while (!candidates.empty()) {
        const Candidate best = candidates.top();
        candidates.pop();
        // Others may have taken some of its items since. With fewer left it never becomes cheaper, so it is enough to
        // look again when its turn comes.
        Candidate now = best;
        if (isTaken[best.anchor] || !FindBestItems(mapped[best.assembly], bag, named, now, items))
            continue;
        // Not for ever: thousands of parts at one place would all want the same partner, one after the other.
        constexpr unsigned patience = 32;
        if (now.cost > best.cost && ++now.timesPutBack < patience) {
            candidates.push(now);
            continue;
        }
        const RefPointer<StorageScene::Assembly> assembly(new StorageScene::Assembly);
        assembly->designID = mapped[best.assembly].mapped.id;
        std::sort(items.begin(), items.end());
        for (const unsigned item : items) {
            const auto& part = bag[item].first;
            part->assembly = assembly;
            assembly->parts.PushBack(part.Get());
            group.parts.PushBack(part);
            isTaken[item] = true;
            for (MappedAssembly& each : mapped)
                for (MappedAssembly::Member& member : each.members)
                    if (const Vector3* place = member.Find(named.Find(item)))
                        member.tree->Remove(*place, item);
        }
    }
    BasicArray<String> leftOver;
    for (unsigned item = 0; item < bag.Size(); ++item)
        if (!isTaken[item])
            leftOver.PushBack(bag[item].second);
    return leftOver;
}
}
