#pragma once
// A pulsing golden ring under every piece that may play now, until the shot leaves. Normally only the pieces played on
// this device light up; when two people share it, both sides do.

#include <string>
#include <vector>

#include "engine/Renderers.h"

namespace Vorlane::Match::Runtime {

class ArenaSetup;
class MatchRunner;
class PionView;

class TurnHighlight : public Component {
public:
    // --- looked up when the scene leaves them out ---
    Ref<MatchRunner> runner;
    Ref<ArenaSetup> arena;

    std::string authoredHaloName = "HalloPlayer";  // a halo that came with a piece is hidden
    bool localPlayerOnly = true;
    float haloHeight = 0.1f;  // above the grass, half-way up the discs, to lie close around them

private:
    struct Halo {
        Ref<PionView> pion;
        Ref<MeshRenderer> ring;
    };

    void OnStarted() override;
    void OnLateFrame() override;

    bool Ready();
    void AddHalo(PionView& pion);
    bool IsLit(const PionView& pion) const;
    void Place(const Halo& halo, float intensity) const;
    void WarnIfNothingLights(bool lit);

    std::vector<Halo> halos;
    int activeSlot = -1;
    float phase = 0;        // of the pulse, in cycles
    double darkSince = -1;  // real seconds; -1 before the player's first turn
    bool checked = false;   // a halo was lit, or the missing halos were logged
};

}  // namespace Vorlane::Match::Runtime
