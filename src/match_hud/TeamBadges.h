#pragma once
#include <array>

#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// Makes the crest of the side to play glow and pulse in its colour.
class TeamBadges : public Component {
public:
    Ref<MatchRunner> runner;          // found in the scene if unset
    std::array<Ref<Image>, 2> glows;  // each behind its crest

private:
    struct Light {
        float level = 0, phase = 0;  // fade, 0 to 1; pulse, in cycles
        bool lit = false;
    };

    void OnStarted() override;
    void OnFrame() override;
    void UpdateGlow(size_t slot, bool lit);

    std::array<Light, 2> lights;
};

}  // namespace Vorlane::Match::Runtime
