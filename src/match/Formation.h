#pragma once
#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "base/Random.h"
#include "match/Ratings.h"

namespace Vorlane::Match {

/// How a side lines up: one keeper, then defenders and attackers. The variant letter changes the shape of the lines on
/// the pitch. Squads store a formation, and phones exchange it, as its label: "3-1", "2-2 B".
struct Formation {
    static constexpr int Goalkeepers = 1;
    static const std::array<Formation, 11>& All();  // the standard ones
    static const Formation& Default();              // 2-2

    int defenders = 2, attackers = 2;  // below 0 reads as 0
    std::string variant;               // "B", "C"; "A" or empty is the plain shape

    int FieldPlayers() const;
    int TotalPlayers() const;  // with the keeper
    std::string Label() const;
    PlayerRole RoleAt(int index) const;
    /// Whether the player is one of the two in the middle of an even rearmost line. They stand close together;
    /// otherwise the first shot of a match could always pass between them and beat the keeper.
    bool GuardsGoal(int index) const;
    /// The same formation for a smaller side, keeper included.
    Formation Fit(int totalPlayers) const;

    float WidthScale() const;    // how wide a line is spread
    float DefenceScale() const;  // distance of the lines from the centre line, as a share of the keeper's
    float AttackScale() const;

    /// One of the standard formations; from the game's shared generator unless `source` is given.
    static Formation Random(Vorlane::Random* source = nullptr);
    static std::optional<Formation> TryParse(std::string_view text);
    /// Always a standard formation, whatever was saved.
    static Formation StandardFromSaved(std::string_view text);

    bool operator==(const Formation&) const = default;
};

}  // namespace Vorlane::Match
