/*
 * Checks the replaceable sources from which a match takes its cards and its look, including the
 * fallbacks when a source fails or names nothing. The sources are shared variables, so tests swap
 * them through TemporaryValue, which puts the old one back even if a test returns early.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <stdexcept>

#include "base/Random.h"
#include "base/Texts.h"
#include "match_scene/MatchCards.h"
#include "match_scene/MatchCosmetics.h"
#include "match_scene/SandboxCards.h"

namespace Vorlane::Match::Runtime {
namespace {

/// Sets a variable for the duration of a test, then restores it.
template <class T>
class TemporaryValue {
public:
    TemporaryValue(T& slot, T value) : slot(slot), before(std::exchange(slot, std::move(value))) {}
    ~TemporaryValue() { slot = std::move(before); }

private:
    T& slot;
    T before;
};
// Takes T from the variable alone, so the new value may have another type that converts to it.
template <class T, class V>
TemporaryValue(T&, V) -> TemporaryValue<T>;

TEST(SandboxCards, GiveEveryPieceAPowerOfItsOwn) {
    const auto deal = [](uint64_t seed) {
        Random::SeedShared(seed);
        std::vector<PowerId> powers;
        MatchPlan plan;
        SandboxCards::Deal(plan);
        for (const Side& side : plan.sides)
            for (const LineupSlot& player : side.LineUp(std::vector<PionSlotRequest>(5)).players)
                powers.push_back(player.power);
        return powers;
    };
    const auto first = deal(1);
    // Two sides of five pieces, so ten different powers mean that none was dealt twice.
    EXPECT_EQ(std::set(first.begin(), first.end()).size(), 10u);
    EXPECT_FALSE(std::ranges::count(first, PowerId::None));
    EXPECT_EQ(deal(1), first);
    EXPECT_NE(deal(2), first);
}

TEST(MatchCards, AnswerNeutrallyWhenTheCatalogueFails) {
    int asked = 0;
    // The final 0 is never reached; it only gives the lambda the return type int, which a throw
    // alone wouldn't.
    const auto broken = [&asked](auto&&...) { return ++asked, throw std::runtime_error("no catalogue"), 0; };
    const TemporaryValue rarity(MatchCards::RarityFor, std::function<int(const std::string&)>(broken));
    EXPECT_EQ(MatchCards::Rarity("card"), 0);
    EXPECT_EQ(MatchCards::Rarity(""), 0);
    EXPECT_EQ(asked, 1) << "nobody is asked for a card without a name";
}

TEST(MatchCosmetics, TakeTheHomeStadiumUnlessAnotherIsNamed) {
    const auto lawn = Material::Make("lawn", "Lit");
    const TemporaryValue wardrobe(MatchCosmetics::Source, std::function<CosmeticSet(int)>([&](int slot) {
                                      CosmeticSet set;
                                      if (slot == 0) set.stadium.pitchMaterial = lawn;
                                      return set;
                                  }));
    EXPECT_EQ(MatchCosmetics::StadiumForMatch().pitchMaterial, lawn);
    const TemporaryValue named(MatchCosmetics::StadiumSource,
                               std::function<CosmeticSkin()>([] { return CosmeticSkin{}; }));
    // An empty skin that is named still replaces the home stadium: what counts is that the source
    // is set, not what it returns.
    EXPECT_TRUE(MatchCosmetics::StadiumForMatch().IsEmpty());
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
