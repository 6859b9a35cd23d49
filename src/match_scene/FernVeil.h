#pragma once
#include <vector>

#include "engine/Physics.h"

namespace Vorlane::Match::Runtime {

class ArenaSetup;
class PionView;

/// While it is up, its caster passes through the other side's pieces.
class FernVeil {
public:
    void Raise(PionView& veiled, const ArenaSetup& arena);
    void Drop();
    PionView* Caster() const;  // null while it is down

private:
    struct IgnoredPair {
        Ref<Collider> a, b;
        bool previous;
    };
    Ref<PionView> caster;
    std::vector<IgnoredPair> pairs;
};

}  // namespace Vorlane::Match::Runtime
