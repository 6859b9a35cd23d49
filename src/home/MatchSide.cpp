/*
 * Builds one team's panel for the local match page, with its name, crest and up to five cards.
 * Add() fills the panel but doesn't place its parts, so the caller must call Arrange() afterwards,
 * and again when the page's size changes. The content is read once while building; a different
 * squad or opponent needs a new MatchSide.
 */
#include "home/MatchSide.h"

#include "engine/World.h"
#include "home/LocalMatch.h"
#include "player/DataManager.h"
#include "ui/ClubCrest.h"
#include "ui/GameUi.h"
#include "ui/SmallCard.h"

namespace Vorlane {
namespace {

// Indexed by slot: blue for the player's own team, red for the opponent.
constexpr Color TopColors[] = {Color::Hex(0x4A9CE8), Color::Hex(0xE8604C)},
                BottomColors[] = {Color::Hex(0x1F55A8), Color::Hex(0xA82A2E)};

// 0 without a profile. Build() leaves the ring empty if there is no crest for the id.
int ClubOf(int slot) {
    if (slot == 1) return The<LocalMatch>().Opponent();
    const ProfileData* profile = The<DataManager>().ProfilActu();
    return profile ? profile->idEquipe : 0;
}

}  // namespace

MatchSide& MatchSide::Add(Component& parent, int slot) {
    Plate& plate = GameUi::Panel(parent, slot == 0 ? "Joueur 1" : "Joueur 2", Fill(),
                                 {.top = TopColors[slot],
                                  .bottom = BottomColors[slot],
                                  .edge = (BottomColors[slot] * 0.6f).WithAlpha(1),
                                  .radius = 36,
                                  .depth = 12});
    GameUi::Fabric(plate, 0.06f);
    auto& side = plate.AddSibling<MatchSide>();
    // Must be set before Build(), which picks the name, squad, crest and colours by it.
    side.team = slot;
    side.Build();
    return side;
}

void MatchSide::Build() {
    strip = GameUi::Hollow(*this, "Bandeau", Fill()).GetRect();
    name = GameUi::Text(*strip, "Nom", {.text = The<LocalMatch>().NameOf(team), .size = 44, .ellipsis = true});
    AddCards();
    Plate& ring = GameUi::Panel(*this, "Ecusson", Fill(),
                                {.top = Lerp(TopColors[team], Color::White, 0.75f),
                                 .bottom = Lerp(TopColors[team], Color::White, 0.4f),
                                 .radius = 200,
                                 .line = 5,
                                 .depth = 0,
                                 .gloss = 0,
                                 .shadow = 0.25f});
    badge = ring.GetRect();
    if (const auto crest = ClubCrest(ClubOf(team)))
        Ui::Box(ring, "Logo equipe", {.place = Share(0.15f, 0.15f, 0.85f, 0.85f), .sprite = crest, .keepAspect = true});
}

void MatchSide::AddCards() {
    cards = Ui::Group(*this, "Effectif local " + std::to_string(team));
    const auto squad = The<LocalMatch>().Squad(team);
    // With an empty squad the loop doesn't run, so nothing is divided by 0.
    const size_t count = std::min<size_t>(squad.size(), 5);
    for (size_t i = 0; i < count; ++i) {
        // Equal shares: of five cards, the second spans 0.2 to 0.4. Taking 18 off the width leaves
        // 9 free on both sides.
        Place place = Share(float(i) / float(count), 0, float(i + 1) / float(count), 1);
        place.size.x = -18;
        AddSmallCard(*cards, *squad[i].card, squad[i].level, place);
    }
}

void MatchSide::Arrange(bool beside) {
    if (beside)
        ArrangeBeside();
    else
        ArrangeRow();
}

void MatchSide::ArrangeBeside() {
    const bool left = team == 0;
    const float towardsMiddle = left ? 1 : -1;
    Place half = left ? Share(0, 0, 0.5f, 1) : Share(0.5f, 0, 1, 1);
    // Shrinking by 39 and moving outwards by half of that keeps the outer edge in place and frees
    // 39 towards the middle. In the same way 26 become free at the top, where crest and name stick
    // out.
    half.size = {-39, -26}, half.position = {-19.5f * towardsMiddle, -13};
    Get<Rect>()->Set(half);
    cards->Set(Share(0.05f, 0.06f, 0.95f, 0.87f));

    const Vec2 corner{left ? 0 : 1, 1}, offset{56 * towardsMiddle, 8};
    // The text margins below take 100 of the 116. Names wider than 476 end in an ellipsis, as the
    // strip stops at 576.
    const float width = std::min(name->PreferredSize().x + 116, 576.0f);
    badge->Set(Around(corner, {104, 104}, offset));
    // The strip starts at the crest's centre. The crest covers its first 52, so a margin of 76
    // leaves the same 24 as at the other end.
    strip->Set(Place{corner, corner, {corner.x, 0.5f}, offset, {width, 70}});
    name->GetRect().Set(left ? Fill(76, 0, 24, 0) : Fill(24, 0, 76, 0));
}

void MatchSide::ArrangeRow() {
    const bool upper = team == 0;
    Place half = upper ? Share(0, 0.5f, 1, 1) : Share(0, 0, 1, 0.5f);
    // Keeps the outer edge and leaves 36 free towards the other team.
    half.size.y = -36, half.position.y = upper ? 18 : -18;
    Get<Rect>()->Set(half);
    // The lower team mirrors the upper one: cards on the left, crest and name on the right.
    cards->Set(upper ? Share(0.42f, 0.1f, 0.985f, 0.95f) : Share(0.015f, 0.1f, 0.58f, 0.95f));

    const float x = upper ? 0.2f : 0.8f;  // beside the cards
    badge->Set(Around({x, 0.64f}, {160, 160}));
    strip->Set(Around({x, 0.2f}, {std::min(name->PreferredSize().x + 60, 520.0f), 66}));
    name->GetRect().Set(Fill(20, 0, 20, 0));
}

}  // namespace Vorlane
