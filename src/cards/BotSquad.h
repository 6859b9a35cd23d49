#pragma once
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "cards/CardSquadSource.h"

namespace Vorlane {

/// The squad of a computer team, made from its id, its past games and the catalogue alone: every phone and the picture
/// before the match show the same cards, levels and talents.
struct BotSquad {
    std::string id;                   // "local-team-7", or a bot's user id
    int games = 0;                    // what it has learnt from
    Kingdom home = Kingdom::Inconnu;  // its own people play first
    bool powers = true;               // false: nobody carries one

    /// The team that a club sends against players of this phone.
    static BotSquad OfClub(int teamId);

    struct Member {
        const PlayerCard* card = nullptr;
        int level = 1;
    };
    int Level() const;
    /// The five before a match in that formation.
    std::vector<Member> Preview(const std::optional<Match::Formation>& formation = {}) const;
    /// One keeper, two defenders, two attackers; one or two of them carry a power. `powerRoles` limits who may.
    std::vector<const PlayerCard*> Cards(const std::optional<std::set<Match::PlayerRole>>& powerRoles = {}) const;
    /// The same places as `generic`, filled with cards; none when there are too few.
    std::optional<Match::MatchLineup> Build(const Match::MatchLineup& generic) const;

    Match::PionTalent TalentFor(const PlayerCard& card) const;
    Match::PionTraining TrainingFor(Match::PlayerRole role) const;
};

}  // namespace Vorlane
