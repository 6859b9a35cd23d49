#pragma once
#include "match_scene/AiShotSource.h"
#include "match_scene/MatchFixture.h"

namespace Vorlane::Match::Runtime {

/// A whole match of the computer against itself, with each power on one piece. The same seed plays the same match.
class ComputerMatch {
public:
    explicit ComputerMatch(uint64_t seed);

    Phone phone;

    /// To its end, within so many seconds of play; `look` is called after each frame.
    void Play(float seconds, const std::function<void()>& look = {});

private:
    World::Use here{phone.world};
    AiShotSource& player;  // in the chair of the player on this phone
};

}  // namespace Vorlane::Match::Runtime
