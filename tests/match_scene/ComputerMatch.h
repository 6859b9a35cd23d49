#pragma once
#include "match_scene/AiShotSource.h"
#include "match_scene/MatchFixture.h"

namespace Vorlane::Match::Runtime {

/// A whole match of the computer against itself, with every power in play. The same seed gives the same match.
class ComputerMatch {
public:
    explicit ComputerMatch(uint64_t seed);

    Phone phone;

    /// Plays to the end, or for at most `seconds`; `look` is called after each frame.
    void Play(float seconds, const std::function<void()>& look = {});

private:
    World::Use here{phone.world};
    AiShotSource& player;  // replaces the player on this phone
};

}  // namespace Vorlane::Match::Runtime
