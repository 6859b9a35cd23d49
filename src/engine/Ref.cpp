#include "engine/Ref.h"

#include <vector>

namespace Vorlane {

namespace {

struct Slots {
    std::vector<uint64_t> ids;  // id of the object in each slot; 0: free
    std::vector<uint32_t> free;
    uint64_t lastId = 0;
};

/// Equal to `ids.data()`: makes Exists(), which is called very often, faster. The first Tracked sets it, before any Ref
/// can call Exists().
const uint64_t* currentIds = nullptr;

Slots& AllSlots() {
    static auto* slots = new Slots;  // never freed: statics that hold Refs may be destroyed later
    return *slots;
}

}  // namespace

Tracked::Tracked() {
    Slots& slots = AllSlots();
    id = ++slots.lastId;
    if (slots.free.empty()) {
        slot = uint32_t(slots.ids.size());
        slots.ids.push_back(id);
        currentIds = slots.ids.data();
    } else {
        slot = slots.free.back();
        slots.free.pop_back();
        slots.ids[slot] = id;
    }
}

Tracked::~Tracked() {
    EmptyRefs();
}

void Tracked::EmptyRefs() {
    Slots& slots = AllSlots();
    if (slots.ids[slot] != id) return;
    slots.ids[slot] = 0;
    slots.free.push_back(slot);
    EndSubscriptions();
}

bool Tracked::Exists(uint32_t slot, uint64_t id) {
    return currentIds[slot] == id;
}

}  // namespace Vorlane
