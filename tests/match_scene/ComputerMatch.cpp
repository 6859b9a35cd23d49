/*
 * Lets two computer players meet in one match. The side in slot 1 plays through the runner's own
 * source, while slot 0 has a second source that is told when its turn starts and is asked for a
 * shot in each frame of Play. The shared random numbers are seeded before anything draws from
 * them.
 */
#include "match_scene/ComputerMatch.h"

#include "base/Random.h"

namespace Vorlane::Match::Runtime {

// Shuffles the ids from 1 to the number of pieces, so no power is dealt twice.
static std::array<PowerId, Phone::Pieces> DealPowers() {
    std::array<PowerId, Phone::Pieces> powers;
    for (int i = 0; i < Phone::Pieces; ++i) powers[size_t(i)] = PowerId(i + 1);
    for (int i = Phone::Pieces - 1; i > 0; --i)
        std::swap(powers[size_t(i)], powers[size_t(Random::Shared().Range(0, i + 1))]);
    return powers;
}

// Seeding has to come before DealPowers, which draws from the same shared generator.
static Phone::Setup Dealt(uint64_t seed) {
    Random::SeedShared(seed);
    return {.opponent = OpponentKind::Ai, .powers = DealPowers(), .tune = [](MatchRunner& runner) {
                runner.aiSource = runner.Object().Add<AiShotSource>();
            }};
}

ComputerMatch::ComputerMatch(uint64_t seed) : phone(Dealt(seed)), player(phone.Runner().Object().Add<AiShotSource>()) {
    player.SetPlayerSlot(0);
    player.Bind(&phone.Runner(), &phone.Arena());
    const auto begin = [this](int slot) {
        if (slot == 0) player.OnTurnStarted(phone.State().turnIndex);
    };
    phone.Rules().TurnStarted.Add(begin);
    // After a received pass the same side shoots again without a new turn, so the source must be
    // started for that as well.
    phone.Rules().PassContinued.Add(begin);
}

void ComputerMatch::Play(float seconds, const std::function<void()>& look) {
    phone.Runner().StartMatch();
    for (float t = 0; t < seconds && phone.State().phase != MatchPhase::Finished; t += Phone::Frame) {
        phone.Step();
        ShotCommand shot;
        ShotRejection rejection;
        const bool aims = phone.State().phase == MatchPhase::Aiming && phone.State().activeSlot == 0;
        if (aims && player.TryTakeShot(shot)) phone.Rules().TryApplyShot(shot, rejection);
        if (look) look();
    }
}

}  // namespace Vorlane::Match::Runtime
