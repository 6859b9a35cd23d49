#pragma once
// The players and rules of a match: the first message to both phones.

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "match/Ratings.h"
#include "protocol/Adventure.h"
#include "protocol/Collection.h"
#include "protocol/MatchRules.h"

namespace Vorlane {

/// A player of a computer team.
struct OnlineCpuPlayer {
    std::string id;
    std::string name;
    Match::PlayerRole role = Match::PlayerRole::Gardien;
    int level = 0;
    int power = 0, glide = 0, stability = 0, control = 0, strike = 0;

    VORLANE_RECORD(id, name, role, level, power, glide, stability, control, strike)
};

struct OnlineCard {
    std::string id;
    int level = 0;
    std::string rarity;
    Match::PlayerRole role = Match::PlayerRole::Gardien;

    VORLANE_RECORD(id, level, rarity, role)
};

struct OnlinePlayer {
    std::optional<std::vector<OnlineCpuPlayer>> cpu_roster;  // of a computer team, which `username` names
    int slot = 0;
    std::string user_id;
    std::string username;
    int team_id = 0;
    int rating = 0;
    std::string avatar_url;
    int games = 0;  // for a bot, part of its squad's seed, with `user_id` and `formation`
    std::optional<EquippedSet> cosmetics;
    std::optional<std::vector<std::string>> emote_packs;
    bool bot = false;
    float skill = 0.5f;  // of a bot, 0 to 1
    std::string formation;
    std::optional<std::vector<OnlineCard>> squad;  // cards that the server chose

    VORLANE_RECORD(cpu_roster, slot, user_id, username, team_id, rating, avatar_url, games, cosmetics, emote_packs, bot,
                   skill, formation, squad)
};

struct OnlineTournamentInfo {
    std::string id;
    std::string title;
    bool cpu_only = false;
    std::string stage;
    std::string title_key;

    VORLANE_RECORD(id, title, cpu_only, stage, title_key)
};

struct OnlineStartMessage {
    static constexpr int CountedADay = 3;  // matches between the same two players

    int slot = 0;  // the receiver's
    std::vector<OnlinePlayer> players;
    std::optional<OnlineConfig> config;
    std::string mode = "ranked";  // or "tournament", "friendly", "bot", "adventure"
    std::optional<OnlineTournamentInfo> tournament;
    std::optional<AdventureStage> adventure;
    bool friendly = false;  // a match that usually counts, but these two have met too often today

    bool IsFriendly() const { return mode == "friendly"; }
    bool IsTournament() const { return mode == "tournament" && tournament && !tournament->id.empty(); }
    bool IsCpuTournament() const { return IsTournament() && tournament->cpu_only; }
    bool IsAdventure() const { return mode == "adventure" && adventure; }
    bool IsBot() const { return mode == "bot" || IsAdventure(); }

    /// Null when nobody has that slot.
    const OnlinePlayer* Player(int wanted) const {
        const auto found = std::ranges::find(players, wanted, &OnlinePlayer::slot);
        return found == players.end() ? nullptr : &*found;
    }
    const OnlinePlayer* Opponent(int localSlot) const { return Player(1 - localSlot); }
    bool AgainstComputer() const {
        const OnlinePlayer* opponent = Opponent(slot);
        return IsBot() || (opponent && opponent->bot);
    }

    VORLANE_RECORD(slot, players, config, mode, tournament, adventure, friendly)
};

}  // namespace Vorlane
