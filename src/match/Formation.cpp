/*
 * Describes how a side lines up: how many defenders and attackers it has, and a variant that sets
 * its width, defence and attack scales. Pieces are numbered with the goalkeeper first, then the
 * defenders, then the attackers. Saved text passes through `TryParse`, then `StandardFromSaved`
 * looks for a standard formation with the same label, tries a smaller one made by `Fit`, and falls
 * back on the default.
 */
#include "match/Formation.h"

#include <algorithm>
#include <cstdint>
#include <limits>

#include "base/Math.h"
#include "base/Text.h"

namespace Vorlane::Match {

namespace {

struct Shape {
    float width, defence, attack;
};

Shape ShapeOf(std::string_view variant) {
    if (variant == "B") return {1.18f, 0.48f, 0.12f};
    if (variant == "C") return {0.68f, 0.65f, 0.27f};
    // The empty variant, "A" and any unknown one share this shape.
    return {1.0f, 0.55f, 0.18f};
}

std::optional<int> ParseCount(std::string_view text) {
    int count = 0;
    return ReadNumber(Trim(text), count) && count >= 0 ? std::optional(count) : std::nullopt;
}

const Formation* StandardWithLabel(const std::string& label) {
    const auto& all = Formation::All();
    const auto found = std::ranges::find(all, label, &Formation::Label);
    return found == all.end() ? nullptr : &*found;
}

}  // namespace

const std::array<Formation, 11>& Formation::All() {
    // The first entry is also what `Default` returns, so the order matters.
    static const std::array<Formation, 11> all{{{2, 2, ""},
                                                {3, 1, ""},
                                                {1, 3, ""},
                                                {4, 0, ""},
                                                {0, 4, ""},
                                                {2, 2, "B"},
                                                {2, 2, "C"},
                                                {3, 1, "B"},
                                                {3, 1, "C"},
                                                {1, 3, "B"},
                                                {1, 3, "C"}}};
    return all;
}

const Formation& Formation::Default() {
    return All().front();
}

int Formation::FieldPlayers() const {
    // Added in 64 bits and capped one goalkeeper short of the largest int, so that `TotalPlayers`
    // can't overflow either.
    const int64_t players = int64_t(std::max(0, defenders)) + std::max(0, attackers);
    return int(std::min<int64_t>(players, std::numeric_limits<int>::max() - Goalkeepers));
}

int Formation::TotalPlayers() const {
    return FieldPlayers() + Goalkeepers;
}

std::string Formation::Label() const {
    std::string label = std::to_string(std::max(0, defenders)) + "-" + std::to_string(std::max(0, attackers));
    // "A" is left out because it means the same as no variant: "2-2 A" gets the label "2-2" and so
    // finds the standard formation.
    if (!variant.empty() && variant != "A") label += " " + variant;
    return label;
}

PlayerRole Formation::RoleAt(int index) const {
    if (index < Goalkeepers) return PlayerRole::Gardien;
    return index <= std::max(0, defenders) ? PlayerRole::Defenseur : PlayerRole::Attaquant;
}

bool Formation::GuardsGoal(int index) const {
    // Looks at the defenders, or at the attackers if there are no defenders. Only a line with an
    // even count has a middle pair: pieces 2 and 3 in a line of four, none in a line of three.
    const int line = std::max(0, defenders > 0 ? defenders : attackers);
    return line % 2 == 0 && (index == line / 2 || index == line / 2 + 1);
}

Formation Formation::Fit(int totalPlayers) const {
    const int places = totalPlayers > Goalkeepers ? totalPlayers - Goalkeepers : 0;
    const int players = FieldPlayers();
    if (places >= players) return *this;
    // Keeps the proportion of defenders; the return above ensures that there is at least one
    // player to divide by. 3-1 on three places gives 2.25, so 2-1.
    const int share = RoundHalfAway(double(std::max(0, defenders)) * places / players);
    // Rounding may hand every place to the defenders, so one goes to the attack if there are at
    // least two: 4-1 on two places gives 1.6, rounded to 2, and ends as 1-1.
    const int fitted = share >= places && places >= 2 ? places - 1 : std::min(share, places);
    return {fitted, places - fitted, variant};
}

float Formation::WidthScale() const {
    return ShapeOf(variant).width;
}
float Formation::DefenceScale() const {
    return ShapeOf(variant).defence;
}
float Formation::AttackScale() const {
    return ShapeOf(variant).attack;
}

Formation Formation::Random(Vorlane::Random* source) {
    Vorlane::Random& random = source ? *source : Vorlane::Random::Shared();
    return All()[size_t(random.Range(0, int(All().size())))];
}

std::optional<Formation> Formation::TryParse(std::string_view text) {
    const std::vector<std::string> parts = Split(Trim(text), ' ');
    if (parts.empty() || parts.size() > 2) return {};
    Formation formation;
    if (parts.size() == 2) {
        formation.variant = ToUpper(parts[1]);
        if (formation.variant != "A" && formation.variant != "B" && formation.variant != "C") return {};
    }
    const std::vector<std::string> counts = Split(parts[0], '-');
    if (counts.size() != 2) return {};
    const auto defenders = ParseCount(counts[0]), attackers = ParseCount(counts[1]);
    // 0-0 is refused, though one of the counts may be 0, as in 4-0.
    if (!defenders || !attackers || (*defenders == 0 && *attackers == 0)) return {};
    formation.defenders = *defenders;
    formation.attackers = *attackers;
    return formation;
}

Formation Formation::StandardFromSaved(std::string_view text) {
    const auto saved = TryParse(text);
    if (!saved) return Default();
    if (const Formation* same = StandardWithLabel(saved->Label())) return *same;
    // A saved 3-2 isn't standard, but fitted to five players it has 3 * 4 / 5 = 2.4 defenders and
    // becomes 2-2, keeping its variant. Larger formations, and those that lack defenders or
    // attackers, go straight to the default.
    if (saved->defenders > 0 && saved->attackers > 0 && saved->FieldPlayers() < 6)
        if (const Formation* near = StandardWithLabel(saved->Fit(5).Label())) return *near;
    return Default();
}

}  // namespace Vorlane::Match
