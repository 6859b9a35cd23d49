#pragma once
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/LocalDate.h"
#include "cards/Teams.h"
#include "match/MatchContext.h"

namespace Vorlane {

struct FootballCountry {
    std::string id, displayName, fifaCode;

    VORLANE_RECORD(id, displayName, fifaCode)
};

struct FootballLeague {
    std::string id, displayName;
    std::string country;  // its id
    int level = 1;        // 1: the highest

    VORLANE_RECORD(id, displayName, country, level)
};

struct FootballStadium {
    std::string id, displayName, city, country;
    int capacity = 0;

    VORLANE_RECORD(id, displayName, city, country, capacity)
};

/// A place on the pitch, by a code such as "GK", "CB" or "ST".
struct FootballPosition {
    std::string code, label;

    VORLANE_RECORD(code, label)
};

enum class PreferredFoot { Left, Right, Both };

/// A football player. Countries and positions are referenced by their ids and codes.
struct FootballPlayer {
    struct Position {
        std::string code;
        bool isPrimary = false;
        VORLANE_RECORD(code, isPrimary)
    };
    struct Nationality {
        std::string country;
        bool isPrimary = false;
        VORLANE_RECORD(country, isPrimary)
    };
    std::string id;  // never changes, even if the name does
    std::string firstName, lastName, knownAs;
    LocalDate dateOfBirth;
    int heightCm = 0, weightKg = 0;
    PreferredFoot preferredFoot = PreferredFoot::Right;
    std::string birthplace;
    std::vector<Position> positions;
    std::vector<Nationality> nationalities;
    Match::PionRatings notes = Match::PionRatings::Default;
    int gameplayId = 0;  // 0: derived from the id

    std::string GetDisplayName() const;
    /// The first one marked as primary. None if there is none, or the database doesn't know it.
    const FootballPosition* GetPrimaryPosition() const;
    const FootballCountry* GetPrimaryNationality() const;
    /// Keeper and defenders by their primary position; everybody else attacks.
    Match::PlayerRole GetVorlRole() const;
    int GetGameplayId() const;

    VORLANE_RECORD(id, firstName, lastName, knownAs, dateOfBirth, heightCm, weightKg, preferredFoot, birthplace,
                   positions, nationalities, notes, gameplayId)
};

struct FootballClub {
    std::string displayName, shortName;
    int foundedYear = 0;
    std::string country, league, stadium;  // their ids
    std::string website;
    int equipeId = -1;  // the game's team; below 0: matched by name
    std::vector<FootballPlayer> effectif;

    bool Matches(const EquipeData& team) const;

    VORLANE_RECORD(displayName, shortName, foundedYear, country, league, stadium, website, equipeId, effectif)
};

/// Football clubs and their players, from content/Football/Clubs.json. They play for a team that has no cards.
class FootballDatabase {
public:
    struct Content {
        std::vector<FootballCountry> countries;
        std::vector<FootballLeague> leagues;
        std::vector<FootballStadium> stadiums;
        std::vector<FootballPosition> positions;
        std::vector<FootballClub> clubs;

        VORLANE_RECORD(countries, leagues, stadiums, positions, clubs)
    };
    static bool Load(std::string_view text);
    static const FootballClub* ClubOf(const EquipeData& team);
    /// One player per piece, by role if possible, from the club or else from the team's own squad; missing players are
    /// generated. None when neither has players.
    static std::optional<Match::MatchLineup> BuildLineup(const EquipeData& team,
                                                         std::span<const Match::PionSlotRequest> pions);
};

}  // namespace Vorlane
