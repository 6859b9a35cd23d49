#pragma once
// The prices of draws and spins, and all chances, limits and gifts, from content/server.json. The file is checked when
// the server starts: on a mistake, the server stops and names the line. Items have their prices in the catalogue.

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "base/SettingsFile.h"
#include "protocol/Ads.h"
#include "protocol/MatchRules.h"
#include "protocol/Tournaments.h"
#include "protocol/Wallet.h"

namespace Vorlane {

struct ServerSettings {
    struct Versions {
        std::string minimum;  // of the game, to play online

        VORLANE_RECORD(minimum)
    } versions;

    struct Draws {
        DrawPrices prices;
        DrawOdds odds;
        int pity_limit = 0, batch_size = 0;
        std::array<int, 4> duplicate_tokens{};  // by rarity, for a duplicate of a card with maximum experience

        VORLANE_RECORD(prices, odds, pity_limit, batch_size, duplicate_tokens)
    } draws;

    struct Matches {
        int pieces_per_day = 0;
        int win = 0, draw = 0, loss = 0, goal = 0;  // coins
        int billets_a_win = 0, paid_wins = 0;       // tickets per win, and for how many wins a day
        OnlineConfig rules;

        VORLANE_RECORD(pieces_per_day, win, draw, loss, goal, billets_a_win, paid_wins, rules)
    } matches;

    struct Rewards {
        Reward welcome, ranked_wins;

        VORLANE_RECORD(welcome, ranked_wins)
    } rewards;

    struct Daily {
        std::vector<Reward> gifts;

        VORLANE_RECORD(gifts)
    } daily;

    struct Sector : Reward {
        int chance = 0;  // percent

        VORLANE_RECORD_OF(Reward, chance)
    };
    struct Wheel {
        int free_a_day = 0, paid_a_day = 0, paid_price = 0;
        std::vector<Sector> prizes;

        VORLANE_RECORD(free_a_day, paid_a_day, paid_price, prizes)
    } wheel;

    AdConfig ads;
    std::vector<std::string> avatar_hosts;
    std::string contact;  // support e-mail address; empty: players are referred to the app store

    struct Cup {
        struct Stage {
            std::string stage;
            int pieces = 0, billets = 0;
            float skill = 0;  // of the computer, 0 to 1
            int games = 0;    // matches that its cards have played

            VORLANE_RECORD(stage, pieces, billets, skill, games)
        };
        std::vector<Stage> stages;

        VORLANE_RECORD(stages)
    } cup;

    struct League {
        int matches = 0;
        std::vector<RankReward> prizes;

        VORLANE_RECORD(matches, prizes)
    } league;

    /// Reads the text of server.json. Load the catalogue first. Throws SettingsError.
    static ServerSettings Read(std::string_view text);

    VORLANE_RECORD(versions, draws, matches, rewards, daily, wheel, ads, avatar_hosts, contact, cup, league)
};

}  // namespace Vorlane
