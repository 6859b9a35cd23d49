#pragma once
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "cards/Teams.h"
#include "match/MatchContext.h"

namespace Vorlane {

/// A player as football lists them, with positions such as "GK", "CB" or "ST".
struct FootballPlayer {
    struct Position {
        std::string code;
        bool isPrimary = false;
        VORLANE_RECORD(code, isPrimary)
    };
    std::string id;  // stays when the name changes
    std::string firstName, lastName, knownAs;
    std::vector<Position> positions;
    Match::PionRatings notes = Match::PionRatings::Default;
    int gameplayId = 0;  // 0: follows from the id

    std::string GetDisplayName() const;
    /// Keeper and defenders by their primary position; everybody else attacks.
    Match::PlayerRole GetVorlRole() const;
    int GetGameplayId() const;

    VORLANE_RECORD(id, firstName, lastName, knownAs, positions, notes, gameplayId)
};

struct FootballClub {
    std::string displayName, shortName;
    int equipeId = -1;  // the game's team that it stands for; below 0: the one of its name
    std::vector<FootballPlayer> effectif;

    bool Matches(const EquipeData& team) const;

    VORLANE_RECORD(displayName, shortName, equipeId, effectif)
};

/// The clubs' own players, from content/Football/Clubs.json. They play wherever a team has no cards to field.
class FootballDatabase {
public:
    static bool Load(std::string_view text);
    static const FootballClub* ClubOf(const EquipeData& team);
    /// One player a piece, by role as far as possible; the last places go to generated ones. They are the club's, or
    /// else the team's own. None when there are neither.
    static std::optional<Match::MatchLineup> BuildLineup(const EquipeData& team,
                                                         std::span<const Match::PionSlotRequest> pions);
};

}  // namespace Vorlane
