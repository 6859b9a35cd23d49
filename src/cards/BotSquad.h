#pragma once
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "cards/CardSquadSource.h"

namespace Vorlane {

/// The squad of a computer team. It depends only on the team's id, its past games and the catalogue, so every phone and
/// the preview before the match show the same cards, levels and talents.
struct BotSquad {
    std::string id;                   // "local-team-7", or a bot's user id
    int games = 0;                    // played so far: they decide its level
    Kingdom home = Kingdom::Inconnu;  // cards from here are chosen first
    bool powers = true;               // false: no card has a power

    /// A club's team for matches against players on this phone.
    static BotSquad OfClub(int teamId);

    struct Member {
        const PlayerCard* card = nullptr;
        int level = 1;
    };
    int Level() const;
    /// The five cards shown before a match in that formation.
    std::vector<Member> Preview(const std::optional<Match::Formation>& formation = {}) const;
    /// One keeper, two defenders, two attackers; one or two have a power. `powerRoles` limits the roles that may have
    /// one.
    std::vector<const PlayerCard*> Cards(const std::optional<std::set<Match::PlayerRole>>& powerRoles = {}) const;
    /// Fills the places of `generic` with cards; none when there are too few.
    std::optional<Match::MatchLineup> Build(const Match::MatchLineup& generic) const;

    Match::PionTalent TalentFor(const PlayerCard& card) const;
    Match::PionTraining TrainingFor(Match::PlayerRole role) const;
};

}  // namespace Vorlane
