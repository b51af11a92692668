/*
 * Numbers elements from 1 upwards; the atomic counter keeps numbers distinct across threads.
 */
#include "Model/Element.h"
#include <atomic>

namespace PLOQ {
std::uint64_t Element::NextNumber() {
    static std::atomic<std::uint64_t> last = 0;
    return ++last;
}
}
