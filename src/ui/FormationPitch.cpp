/*
 * Draws half a pitch and places a squad on it. Add builds the board, the grass and its lines, and
 * returns the group that AddPlayer fills with one button per position. Spot turns a player's index
 * and the formation into a place in shares of the grass, and both the full pitch and the miniature
 * use it, so they show the same arrangement. Index 0 is the keeper, then come the defenders, then
 * the attackers.
 */
#include "ui/FormationPitch.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "ui/GameUi.h"
#include "ui/PlayerCardLook.h"

namespace Vorlane {

using Match::Formation;
using Match::PlayerRole;

namespace {

constexpr Color Chalk = Color(1, 1, 1, 0.72f);

/// A chalk rectangle; coordinates are shares of the pitch.
void AddFrame(Component& pitch, float left, float bottom, float right, float top) {
    constexpr float Width = 6;
    const auto line = [&](float x0, float y0, float x1, float y1) {
        Place place = Share(x0, y0, x1, y1);
        // A line between two equal coordinates has no thickness as a share, so it gets a fixed one
        // that doesn't grow with the pitch.
        place.size = {x0 == x1 ? Width : 0, y0 == y1 ? Width : 0};
        Ui::Box(pitch, "Ligne", {.place = place, .color = Chalk});
    };
    line(left, bottom, right, bottom);
    line(left, top, right, top);
    line(left, bottom, left, top);
    line(right, bottom, right, top);
}

void DrawLines(Component& grass) {
    Rect& pitch = Ui::Group(grass, "Lignes");
    // Cuts the centre circle: on a pitch 1400 wide its middle is 35 units from the right edge, but
    // its radius is 115.
    pitch.AddSibling<RectMask>();
    constexpr int Stripes = 8;
    // Colours every second eighth of the length; the grass shows through between the bands.
    for (int i = 1; i < Stripes; i += 2)
        Ui::Box(pitch, "Bande",
                {.place = Share(float(i) / Stripes, 0, float(i + 1) / Stripes, 1),
                 .color = Color(0.1f, 0.35f, 0.05f, 0.16f)});
    AddFrame(pitch, 0.012f, 0.035f, 0.975f, 0.965f);
    AddFrame(pitch, 0.012f, 0.2f, 0.2f, 0.8f);
    AddFrame(pitch, 0.012f, 0.34f, 0.085f, 0.66f);
    Ui::Box(pitch, "Rond central", {.place = Around({0.975f, 0.5f}, {230, 230}), .color = Chalk, .sprite = Ui::Ring()});
}

/// Whether a defender stands where the keeper's name would be, beside the keeper.
bool CoversKeeperName(const Formation& formation, Vec2 room) {
    constexpr Vec2 Reach{380, 120};  // of the name from the keeper's middle, and a piece's radius
    for (int i = 1; i <= formation.defenders; ++i) {
        // Turns the distance in shares into units. Both directions must be within reach for the
        // two to overlap.
        const Vec2 away = glm::abs(FormationPitch::Spot(i, formation) - FormationPitch::Spot(0, formation)) * room;
        if (away.x < Reach.x && away.y < Reach.y) return true;
    }
    return false;
}

/// Players out of position are marked.
void AddName(Component& player, Vec2 room, const PlayerCard* card, PlayerRole role, bool crowded, bool below) {
    // The same limit of 1400 decides in AddPlayer whether names go below the pieces, so change
    // both together.
    const bool narrow = room.x < 1400;
    const Vec2 size = crowded ? Vec2(190, 54) : Vec2(narrow ? 230 : 268, 88);
    // The pivot is the middle of the left edge, so the plate grows to the right from a point
    // inside the piece.
    const Place beside{Vec2(0.5f), Vec2(0.5f), {0, 0.5f}, {crowded ? 34.0f : 44.0f, 0}, size};
    PlateLook look = GameUi::Look(Tone::Dark);
    look.radius = 18, look.depth = 0, look.gloss = 0;
    // Below the piece, the plate is lowered by its height less 6 units, so the two overlap
    // slightly.
    Plate& plate = GameUi::Panel(player, "Nom", below ? At(Anchor::Bottom, size, {0, 6 - size.y}) : beside, look);

    plate.SetCatchesTouches(true);  // tapping the name selects the player too

    // Beside a normal piece the plate starts 44 units from the middle while the disc reaches 66,
    // so its first 22 units are covered and the text must start further in.
    const float left = below ? 10 : crowded ? 30 : 40;
    const Align align = below ? Align::Centre : Align::Left;
    GameUi::Text(plate, "Texte",
                 {.text = card ? card->ShortName() : "?",
                  .size = 38,
                  .smallest = 28,
                  .place = crowded ? Fill(left, 4, 10, 4) : Fill(left, 38, 10, 4),
                  .color = crowded && card && card->role != role ? GameUi::WarningInk
                                                                 : Color::White,  // the role isn't shown then
                  .align = align});
    // The crowded plate is 54 high instead of 88, which leaves room for one line of text; the
    // name's colour then carries the warning.
    if (!crowded)
        GameUi::Text(plate, "Poste",
                     {.text = ToUpper(CollectionCatalog::RoleName(role)),
                      .size = 32,
                      .smallest = 26,
                      .place = Fill(left, 6, 10, 44),
                      .color = !card || card->role == role ? GameUi::Muted : GameUi::WarningInk,
                      .align = align});
}

}  // namespace

Rect& FormationPitch::Add(Component& parent, Place place) {
    PlateLook wood{
        .top = Color::Hex(0xC98A45), .bottom = Color::Hex(0x9B6234), .edge = Color::Hex(0x5B3217), .radius = 34};
    Plate& board = GameUi::Panel(parent, "Bois", place, wood);
    Image& grass =
        Ui::Box(board, "Terrain", {.place = Fill(20, 26, 20, 20), .color = Color::Hex(0x6DB83A), .radius = 18});
    DrawLines(grass);
    // Created after the lines, so that the players lie on top of them.
    return Ui::Group(grass, "Joueurs");
}

Vec2 FormationPitch::Spot(int index, const Formation& formation) {
    if (index == 0) return {0.11f, 0.5f};
    // With three defenders and two attackers, indices 1 to 3 defend, and 4 and 5 attack as places
    // 0 and 1 of their line.
    const bool attacks = index > formation.defenders;
    const int count = attacks ? formation.attackers : formation.defenders;
    const int place = attacks ? index - formation.defenders - 1 : index - 1;
    const float half = (count > 3 ? 0.36f : 0.28f) * formation.WidthScale();
    constexpr float BesideMiddle = 0.135f;  // wider than in a match, to leave space for names
    // Runs from -1 to 1 across the line: three players get -1, 0 and 1. A single player stands in
    // the middle, which also avoids dividing by zero.
    const float fromMiddle = count < 2 ? 0 : 2 * float(place) / float(count - 1) - 1;
    const bool guards = formation.GuardsGoal(index);
    // With a half-width of 0.28, three players stand at 0.22, 0.5 and 0.78. A guard stands at
    // 0.365 or 0.635 instead, on the side its place in the line gives.
    const float across = 0.5f + (guards ? std::copysign(BesideMiddle, fromMiddle) : half * fromMiddle);
    // Both scales are subtracted, so a larger scale puts the line closer to its own goal on the
    // left.
    const float fromGoal = attacks ? 0.96f - formation.AttackScale() : 1 - formation.DefenceScale();
    return {0.92f * fromGoal, across};  // leaves space for names on the right
}

Button& FormationPitch::AddPlayer(Rect& pitch, const PlayerCard* card, int index, const Formation& formation,
                                  bool chosen) {
    const int longest = std::max(formation.defenders, formation.attackers);  // the longer of the two lines
    // One long line makes the pieces of both lines smaller, so that they match; the keeper keeps
    // the full size.
    const bool crowded = longest > 3 && index > 0;
    const float size = crowded ? 106 : 132;
    // The clear button is 26 units wider than the piece, which makes it easier to hit.
    auto& player = Ui::Button(pitch, "Poste " + std::to_string(index),
                              {.place = Around(Spot(index, formation), Vec2(size + 26)), .color = Color::Clear});
    GameUi::AddPressFeedback(player);
    if (chosen)
        Ui::Box(player, "Lueur",
                {.place = At(Anchor::Centre, Vec2(size * 2.2f)),
                 .color = Color(1, 0.95f, 0.6f, 0.7f),
                 .sprite = Ui::SoftGlow()});
    // The name stands beside the piece, or below it on a narrow pitch if no neighbour is close.
    const Vec2 room = pitch.Size();
    // A name plate below a piece would run into the next one when three or more share a line in a
    // formation of reduced width.
    const bool close = longest > 2 && formation.WidthScale() < 1 && index > 0;
    // The keeper's name also goes below on a wide pitch if a defender stands where it would be.
    const bool below = (room.x < 1400 && room.y > 750 && !close) || (index == 0 && CoversKeeperName(formation, room));
    // Added before the discs, so that the piece covers the start of the plate.
    AddName(player, room, card, formation.RoleAt(index), crowded, below);

    // The discs are stacked in the order of the calls, the last on top; a negative lift moves one
    // down.
    const auto disc = [&](const char* name, float width, Color color, float lift = 0) -> Image& {
        return Ui::Box(player, name,
                       {.place = At(Anchor::Centre, Vec2(width), {0, lift}), .color = color, .sprite = Ui::Disc()});
    };
    disc("Bord", size + 10, GameUi::Line, -6);
    // Hanging 8 units lower than the disc above it, this shows as the piece's thickness. The added
    // alpha of 0.4 makes up for the factor of 0.6, so the darker colour stays opaque.
    disc("Tranche", size, GameUi::HomeKit * 0.6f + Color(0, 0, 0, 0.4f), -8);
    disc("Rond", size, chosen ? GameUi::Gold : Color::Hex(0x2F8FE0));
    disc("Cercle", size * 0.82f, card ? CollectibleCardView::Tone(int(card->rarity)) : GameUi::Muted);
    Image& face = disc("Face", size * 0.74f, GameUi::Ivory);
    // Cuts the square picture to the round face.
    face.AddSibling<ShapeMask>();
    if (card)
        PlayerCardLook::WithIcon(face, *card, [&face](std::shared_ptr<Sprite> picture) {
            Ui::Box(face, "Image", {.sprite = std::move(picture), .keepAspect = true});
        });
    return player;
}

void FormationPitch::AddMiniature(Component& parent, const Formation& formation, Place place) {
    Image& grass = Ui::Box(parent, "Terrain", {.place = place, .color = Color::Hex(0x5DAA32), .radius = 14});
    for (int i = 0; i < formation.TotalPlayers(); ++i) {
        const PlayerRole role = formation.RoleAt(i);
        const Color color = role == PlayerRole::Gardien     ? Color::White
                            : role == PlayerRole::Defenseur ? Color::Hex(0x8FCBFF)
                                                            : Color::Hex(0xFFD15C);
        Ui::Box(grass, "Pion", {.place = Around(Spot(i, formation), {17, 17}), .color = color, .sprite = Ui::Disc()});
    }
}

}  // namespace Vorlane
