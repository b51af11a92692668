#include "Model/MeetingSearch.h"
#include "Model/PrimitiveConnection.h"
#include <unordered_map>

namespace PLOQ {
bool AreRigidlyConnected(const BasicArray<const PrimitiveElement*>& starts) {
    // Searches that have met go on as one, which the others point to.
    struct Search {
        unsigned leader;
        unsigned openCount = 1; // of its elements whose neighbours have not been looked at
    };
    BasicArray<Search> searches;
    std::unordered_map<const PrimitiveElement*, unsigned> finders;
    for (const PrimitiveElement* start : starts) {
        finders[start] = searches.Size();
        searches.PushBack({searches.Size()});
    }
    const auto findLeader = [&](unsigned search) {
        while (searches[search].leader != search)
            search = searches[search].leader = searches[searches[search].leader].leader;
        return search;
    };

    BasicArray<const PrimitiveElement*> queue = starts;
    for (unsigned next = 0, apart = starts.Size(); apart > 1; ++next) {
        const unsigned search = findLeader(finders[queue[next]]);
        for (const auto& [neighbour, connection] : queue[next]->GetConnections()) {
            if (!connection->IsRigid())
                continue;
            const auto [finder, isNew] = finders.try_emplace(neighbour, search);
            if (isNew) {
                queue.PushBack(neighbour);
                ++searches[search].openCount;
            } else if (const unsigned other = findLeader(finder->second); other != search) {
                searches[other].leader = search;
                searches[search].openCount += searches[other].openCount;
                --apart;
            }
        }
        if (--searches[search].openCount == 0 && apart > 1)
            return false;
    }
    return true;
}
}
