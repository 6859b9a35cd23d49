#pragma once
#include <string>
#include <vector>

#include "cards/Catalogue.h"

namespace Vorlane {

/// A player of a team that has a squad of its own.
struct JoueurData {
    int id = 0;
    std::string nom;
    Match::PlayerRole poste = Match::PlayerRole::Attaquant;
    Match::PionRatings notes = Match::PionRatings::Default;

    /// The name, or else the role.
    std::string DisplayName() const;
};

/// A club that players can choose and that the computer plays.
struct EquipeData {
    int Id = 0;              // above 0
    std::string NomEquipe;   // French; other data refer to the club by this name
    std::string TeamSprite;  // path of the crest
    Kingdom royaume = Kingdom::Inconnu;
    std::vector<JoueurData> effectif;  // used when the football database has no players for the team

    /// In the player's language.
    std::string Name() const;
};

struct Teams {
    static const std::vector<EquipeData>& All();
    /// Null for a team that doesn't exist.
    static const EquipeData* Find(int id);
};

}  // namespace Vorlane
