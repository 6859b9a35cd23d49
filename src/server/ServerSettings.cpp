#include "server/ServerSettings.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>
#include <numeric>

#include "cards/Catalogue.h"
#include "server/CupRun.h"
#include "server/DrawPool.h"
#include "server/JsonPlace.h"

namespace Vorlane {
namespace {

/// Reads a settings file; errors name the line.
class Check {
public:
    explicit Check(std::string_view text) : text(text) {}

    ServerSettings Read() const {
        if (const auto settings = FromJson<ServerSettings>(text)) return *settings;
        const auto document = JsonDocument::Parse(text);
        if (!document) throw SettingsError("server.json isn't JSON: " + WhyNotJson());
        That(false, FindUnreadable<ServerSettings>(document->Root()), "is a value of the wrong kind");
        return {};
    }

    void That(bool right, const JsonPath& path, const std::string& complaint) const {
        if (right) return;
        const std::string name = path.empty() ? "the file" : path.back();
        throw SettingsError("server.json, line " + std::to_string(LineOf(text, path)) + ": " + name + " " + complaint);
    }

private:
    std::string WhyNotJson() const {
        try {
            (void)nlohmann::json::parse(text);
        } catch (const nlohmann::json::exception& e) {
            return e.what();  // with its line
        }
        return "unreadable";
    }

    std::string_view text;
};

void CheckDraws(const Check& check, const ServerSettings::Draws& draws) {
    const float odds[] = {draws.odds.common, draws.odds.rare, draws.odds.epic, draws.odds.legendary};
    for (float chance : odds) check.That(chance >= 0 && chance <= 100, {"draws", "odds"}, "must lie within 0 and 100");
    const float sum = std::accumulate(std::begin(odds), std::end(odds), 0.0f);
    check.That(std::abs(sum - 100) < 0.01f, {"draws", "odds"}, "don't make 100");
    check.That(draws.prices.pieces > 0 && draws.prices.billets > 0 && draws.prices.jetons > 0, {"draws", "prices"},
               "must be above 0");
    check.That(draws.pity_limit == 50, {"draws", "pity_limit"}, "must be 50: phones accept no other");
    check.That(draws.batch_size == 10, {"draws", "batch_size"}, "must be 10: phones accept no other");
    for (int rarity = 0; rarity < 4; ++rarity)
        check.That(!DrawPool::Of(CollectionRarity(rarity)).empty(), {"draws", "odds"},
                   "need a card of each rarity to draw");
}

void CheckReward(const Check& check, const Reward& reward, const JsonPath& path) {
    check.That(reward.pieces >= 0 && reward.billets >= 0 && reward.jetons >= 0, path, "takes money away");
    for (const ItemCount& item : reward.items) {
        check.That(CollectionCatalog::Find(item.id) != nullptr, path,
                   "gives " + item.id + ", which no catalogue knows");
        check.That(item.qty > 0, path, "gives less than one " + item.id);
    }
}

/// Starter cards have no power, so the welcome gift must contain a new player's first card with one.
void CheckWelcome(const Check& check, const Reward& welcome) {
    const JsonPath path{"rewards", "welcome"};
    CheckReward(check, welcome, path);
    int cards = 0;
    for (const ItemCount& item : welcome.items) {
        const PlayerCard* card = CollectionCatalog::FindPlayer(item.id);
        cards += card && card->rarity == CollectionRarity::Rare && card->power != Match::PowerId::None ? item.qty : 0;
    }
    check.That(cards == 1, path, "must hold one rare card that has a power");
}

void CheckDaily(const Check& check, const ServerSettings::Daily& daily) {
    check.That(daily.gifts.size() == 7, {"daily", "gifts"}, "must be seven, one a day");
    check.That(!daily.cycles.empty(), {"daily", "cycles"}, "must name at least one");
    for (size_t i = 0; i < daily.gifts.size(); ++i)
        CheckReward(check, daily.gifts[i], {"daily", "gifts", std::to_string(i)});
}

void CheckWheel(const Check& check, const ServerSettings::Wheel& wheel) {
    check.That(wheel.prizes.size() == 8, {"wheel", "prizes"}, "must be eight, one a sector");
    check.That(wheel.paid_price > 0, {"wheel", "paid_price"}, "must be above 0");
    int sum = 0;
    for (size_t i = 0; i < wheel.prizes.size(); ++i) {
        const JsonPath path{"wheel", "prizes", std::to_string(i)};
        check.That(wheel.prizes[i].chance >= 0, path, "has a chance below 0");
        CheckReward(check, wheel.prizes[i], path);
        sum += wheel.prizes[i].chance;
    }
    check.That(sum == 100, {"wheel", "prizes"}, "have chances that don't make 100");
}

void CheckMatches(const Check& check, const ServerSettings::Matches& matches) {
    check.That(matches.pieces_per_day > 0, {"matches", "pieces_per_day"}, "must be above 0");
    const OnlineConfig& rules = matches.rules;
    check.That(rules.pions >= 1 && rules.pions <= 5, {"matches", "rules", "pions"}, "must be 1 to 5");
    check.That(rules.match_duration > 0, {"matches", "rules", "match_duration"}, "must be above 0");
    check.That(rules.turn_duration > 0, {"matches", "rules", "turn_duration"}, "must be above 0");
    check.That(rules.halves == 1 || rules.halves == 2, {"matches", "rules", "halves"}, "must be 1 or 2");
}

void CheckCup(const Check& check, const ServerSettings::Cup& cup) {
    check.That(cup.teams.size() == CupRun::Teams - 1, {"cup", "teams"}, "must be fifteen: the player is one more");
    constexpr const char* stages[] = {"group", "quarter", "semi", "final"};
    check.That(std::ranges::equal(cup.stages, stages, {}, &ServerSettings::Cup::Stage::stage), {"cup", "stages"},
               "must be group, quarter, semi and final");
    for (size_t i = 0; i < cup.stages.size(); ++i)
        check.That(cup.stages[i].pieces >= 0 && cup.stages[i].billets >= 0, {"cup", "stages", std::to_string(i)},
                   "takes money away");
}

void CheckLeague(const Check& check, const ServerSettings::League& league) {
    check.That(league.matches > 0, {"league", "matches"}, "must be above 0");
    for (size_t i = 0; i < league.prizes.size(); ++i)
        check.That(league.prizes[i].pieces >= 0 && league.prizes[i].billets >= 0,
                   {"league", "prizes", std::to_string(i)}, "takes money away");
}

}  // namespace

ServerSettings ServerSettings::Read(std::string_view text) {
    const Check check(text);
    ServerSettings settings = check.Read();
    CheckDraws(check, settings.draws);
    CheckWelcome(check, settings.rewards.welcome);
    CheckReward(check, settings.rewards.ranked_wins, {"rewards", "ranked_wins"});
    CheckDaily(check, settings.daily);
    CheckWheel(check, settings.wheel);
    CheckMatches(check, settings.matches);
    CheckCup(check, settings.cup);
    CheckLeague(check, settings.league);
    check.That(settings.ads.ads_per_credit == 1, {"ads", "ads_per_credit"}, "must be 1: the wheel accepts no other");
    return settings;
}

}  // namespace Vorlane
