/*
 * Reads the text of server.json into a ServerSettings and refuses values that the game or its
 * phones can't work with. Read parses the whole record first, then passes each part to its own
 * check, and all checks report through the same SettingsFile, with the path of the setting and a
 * message. The order counts in one place: daily gifts are weighed in prices of draws, so those
 * prices are checked before anything is divided by them. The checks of draws and rewards look into
 * the card catalogue, which must be loaded by then.
 */
#include "server/ServerSettings.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>

#include "base/SettingsFile.h"
#include "cards/Catalogue.h"
#include "server/DrawPool.h"

namespace Vorlane {
namespace {

void CheckDraws(const SettingsFile& check, const ServerSettings::Draws& draws) {
    const float odds[] = {draws.odds.common, draws.odds.rare, draws.odds.epic, draws.odds.legendary};
    for (float chance : odds) check.That(chance >= 0 && chance <= 100, {"draws", "odds"}, "must be between 0 and 100");
    // Floats seldom add up to exactly 100, so a small difference passes: 99.995 is accepted, 99.98
    // is not.
    const float sum = std::accumulate(std::begin(odds), std::end(odds), 0.0f);
    check.That(std::abs(sum - 100) < 0.01f, {"draws", "odds"}, "must add up to 100");
    // Looks at the largest of the three chances, not at their sum: three chances of 0.00005 fail,
    // although together they exceed the limit.
    check.That(std::max({draws.odds.rare, draws.odds.epic, draws.odds.legendary}) >= 0.0001f, {"draws", "odds"},
               "must not be common cards only: ten cards drawn together contain a better one");
    check.That(std::ranges::min(draws.duplicate_tokens) >= 0, {"draws", "duplicate_tokens"}, "must not be below 0");
    check.That(draws.prices.pieces > 0 && draws.prices.billets > 0 && draws.prices.jetons > 0, {"draws", "prices"},
               "must be above 0");
    check.That(draws.pity_limit == 50, {"draws", "pity_limit"}, "must be 50: phones accept no other");
    check.That(draws.batch_size == 10, {"draws", "batch_size"}, "must be 10: phones accept no other");
    // Asks for a card of each rarity even if its chance is 0.
    for (int rarity = 0; rarity < 4; ++rarity)
        check.That(!DrawPool::Of(CollectionRarity(rarity)).empty(), {"draws", "odds"},
                   "need at least one drawable card of each rarity");
}

// Holds for gifts and prizes alike. A reward that contains nothing passes, so a caller that needs
// some content has to ask for it itself.
void CheckReward(const SettingsFile& check, const Reward& reward, const JsonPath& path) {
    check.That(reward.pieces >= 0 && reward.billets >= 0 && reward.jetons >= 0, path, "has a negative amount");
    check.That(reward.id.empty() && reward.title.empty() && reward.reason.empty(), path,
               "must not have texts: phones translate those of SentTexts.h");
    for (const ItemCount& item : reward.items) {
        check.That(CollectionCatalog::Find(item.id) != nullptr, path, "contains the unknown item " + item.id);
        check.That(item.qty > 0, path, "contains less than one " + item.id);
    }
}

/// Starter cards have no power, so the welcome gift must contain a new player's first card with one.
void CheckWelcome(const SettingsFile& check, const Reward& welcome) {
    const JsonPath path{"rewards", "welcome"};
    CheckReward(check, welcome, path);
    int cards = 0;
    for (const ItemCount& item : welcome.items) {
        const PlayerCard* card = CollectionCatalog::FindPlayer(item.id);
        // Adds the quantity and not 1, so two copies of the same rare card count as two and fail.
        // An id for which FindPlayer returns null adds 0, as does a rare card without a power.
        cards += card && card->rarity == CollectionRarity::Rare && card->power != Match::PowerId::None ? item.qty : 0;
    }
    check.That(cards == 1, path, "must contain exactly one rare card with a power");
}

void CheckRankedWins(const SettingsFile& check, const Reward& reward) {
    const JsonPath path{"rewards", "ranked_wins"};
    CheckReward(check, reward, path);
    // Finding the id is enough: CheckReward has already refused quantities below 1.
    check.That(std::ranges::find(reward.items, "Ndzima", &ItemCount::id) != reward.items.end(), path,
               "must contain Ndzima: the home screen promises this card");
}

/// Money, in the number of cards that it buys.
float ValueOf(const Reward& reward, const DrawPrices& card) {
    // With prices of 100 pieces, 10 billets or 5 jetons for a card, a gift of 200 pieces and 5
    // billets is worth 2 + 0.5 = 2.5 cards. Items add nothing. The prices must be above 0, which
    // CheckDraws has made sure of.
    return float(reward.pieces) / float(card.pieces) + float(reward.billets) / float(card.billets) +
           float(reward.jetons) / float(card.jetons);
}

void CheckDaily(const SettingsFile& check, const ServerSettings::Daily& daily, const DrawPrices& card) {
    // Has to come before back(), which needs at least one gift.
    check.That(daily.gifts.size() == 7, {"daily", "gifts"}, "must have seven entries, one for each day");
    const Reward& grand = daily.gifts.back();
    for (size_t i = 0; i < daily.gifts.size(); ++i) {
        const JsonPath path{"daily", "gifts", std::to_string(i)};
        CheckReward(check, daily.gifts[i], path);
        // ValueOf counts only money, so it can't weigh a seventh gift that contains items: then
        // the comparison is left out. The loop also reaches the seventh gift itself, which equals
        // itself and passes.
        check.That(!grand.items.empty() || ValueOf(daily.gifts[i], card) <= ValueOf(grand, card), path,
                   "must not be worth more than the seventh, which the game announces as the grand gift");
    }
}

bool IsSingle(const Reward& reward) {
    // A currency counts once whatever its amount, but an item counts as often as its quantity. So
    // 500 pieces are one thing, 500 pieces with a card are two, two copies of a card are two, and
    // an empty prize is none; only the first passes.
    int things = (reward.pieces > 0) + (reward.billets > 0) + (reward.jetons > 0);
    for (const ItemCount& item : reward.items) things += item.qty;
    return things == 1;
}

void CheckWheel(const SettingsFile& check, const ServerSettings::Wheel& wheel) {
    check.That(wheel.prizes.size() == 8, {"wheel", "prizes"}, "must have eight entries, one for each sector");
    check.That(wheel.free_a_day == 1, {"wheel", "free_a_day"}, "must be 1: the game promises one free spin a day");
    check.That(wheel.paid_a_day >= 0, {"wheel", "paid_a_day"}, "must not be below 0");
    check.That(wheel.paid_price > 0, {"wheel", "paid_price"}, "must be above 0");
    int sum = 0;
    for (size_t i = 0; i < wheel.prizes.size(); ++i) {
        const JsonPath path{"wheel", "prizes", std::to_string(i)};
        // Negative chances are refused one by one, since the sum alone would accept 110 and -10.
        check.That(wheel.prizes[i].chance >= 0, path, "has a chance below 0");
        CheckReward(check, wheel.prizes[i], path);
        check.That(IsSingle(wheel.prizes[i]), path, "must be one amount or one item: a sector shows no more");
        // Equal chances pass. A sector may have a chance of 0 only if the last one has 0 too.
        check.That(wheel.prizes[i].chance >= wheel.prizes.back().chance, path,
                   "must not be rarer than the last one, the wheel's golden prize");
        sum += wheel.prizes[i].chance;
    }
    // Chances are whole percents, so unlike the odds of draws they must match exactly.
    check.That(sum == 100, {"wheel", "prizes"}, "must have chances that add up to 100");
}

void CheckMatches(const SettingsFile& check, const ServerSettings::Matches& matches) {
    // The daily limit must be positive, while the single amounts below may be 0 to pay nothing.
    check.That(matches.pieces_per_day > 0, {"matches", "pieces_per_day"}, "must be above 0");
    check.That(std::min({matches.win, matches.draw, matches.loss, matches.goal, matches.billets_a_win,
                         matches.paid_wins}) >= 0,
               {"matches"}, "must not contain negative numbers");
    const OnlineConfig& rules = matches.rules;
    check.That(rules.pions == 5, {"matches", "rules", "pions"}, "must be 5: phones announce squads of five cards");
    check.That(rules.match_duration > 0, {"matches", "rules", "match_duration"}, "must be above 0");
    check.That(rules.turn_duration > 0, {"matches", "rules", "turn_duration"}, "must be above 0");
    constexpr std::array ends{"time", "turns", "goals"};
    // Compares the whole word, so "Time" or an empty text fails.
    check.That(std::ranges::find(ends, rules.end_condition) != ends.end(), {"matches", "rules", "end_condition"},
               "must be time, turns or goals");
    for (const auto& [name, limit] : {std::pair("max_rarity", rules.max_rarity), {"kingdom", rules.kingdom}})
        check.That(limit.empty(), {"matches", "rules", name},
                   "must be left out: phones announce the player's own squad");
    check.That(rules.halves == 1 || rules.halves == 2, {"matches", "rules", "halves"}, "must be 1 or 2");
}

void CheckCup(const SettingsFile& check, const ServerSettings::Cup& cup) {
    constexpr const char* stages[] = {"group", "quarter", "semi", "final"};
    // Compares the lengths too, so a missing or additional stage fails as well as a wrong order.
    // The loop below can then count on four stages.
    check.That(std::ranges::equal(cup.stages, stages, {}, &ServerSettings::Cup::Stage::stage), {"cup", "stages"},
               "must be group, quarter, semi and final, in this order");
    for (size_t i = 0; i < cup.stages.size(); ++i) {
        const ServerSettings::Cup::Stage& stage = cup.stages[i];
        const JsonPath path{"cup", "stages", std::to_string(i)};
        check.That(stage.pieces >= 0 && stage.billets >= 0, path, "has a negative amount");
        check.That(stage.skill >= 0 && stage.skill <= 1 && stage.games >= 0, path,
                   "must have a skill of 0 to 1, and games of at least 0");
    }
}

void CheckLeague(const SettingsFile& check, const ServerSettings::League& league) {
    check.That(league.matches > 0, {"league", "matches"}, "must be above 0");
    // The last rank that has a prize so far. Ranks 1 to 1, 2 to 3 and 4 to 10 pass, and move it to
    // 1, 3 and 10. After 3, a prize from 5 would leave a gap and one from 3 would overlap, so both
    // fail. The first prize must begin with rank 1; an empty list passes.
    int last = 0;
    for (size_t i = 0; i < league.prizes.size(); ++i) {
        const RankReward& prize = league.prizes[i];
        const JsonPath path{"league", "prizes", std::to_string(i)};
        check.That(prize.pieces >= 0 && prize.billets >= 0, path, "has a negative amount");
        check.That(prize.from == last + 1 && prize.to >= prize.from, path,
                   "must begin with the rank after the last one, the best rank first");
        last = prize.to;
    }
}

}  // namespace

ServerSettings ServerSettings::Read(std::string_view text) {
    const SettingsFile check("server.json", text);
    ServerSettings settings = check.Read<ServerSettings>();
    CheckDraws(check, settings.draws);
    CheckWelcome(check, settings.rewards.welcome);
    CheckRankedWins(check, settings.rewards.ranked_wins);
    // Needs the prices that CheckDraws has checked, so it must stay after it.
    CheckDaily(check, settings.daily, settings.draws.prices);
    CheckWheel(check, settings.wheel);
    CheckMatches(check, settings.matches);
    CheckCup(check, settings.cup);
    CheckLeague(check, settings.league);
    // Tests each character by itself, so an empty text passes too.
    check.That(
        std::ranges::all_of(settings.versions.minimum, [](char c) { return c == '.' || (c >= '0' && c <= '9'); }),
        {"versions", "minimum"}, "must be numbers with dots, such as 1.10.2");
    check.That(settings.ads.ads_per_credit == 1, {"ads", "ads_per_credit"}, "must be 1: the wheel accepts no other");
    return settings;
}

}  // namespace Vorlane
