/*
 * Shows one card with its level, the experience it won and its goals, and lets a rail fill up as
 * the animation runs. Add stores the change and calls Build, which measures the room once and
 * creates the widgets; Show then only updates them, so it can't run before Build. Show works
 * everything out from the share that it is given. The one thing remembered between calls is the
 * last level shown, which tells when to celebrate a new one.
 */
#include "ranked/CardProgress.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "base/Texts.h"
#include "cards/CardProgression.h"
#include "cards/Catalogue.h"
#include "engine/Resources.h"
#include "match/SquadProgression.h"
#include "ui/BallRail.h"
#include "ui/GameUi.h"
#include "ui/PlayerCardLook.h"

namespace Vorlane {

using Match::SquadProgression;

CardProgress& CardProgress::Add(Component& parent, const OnlineCardProgress& change, Place place, bool beside) {
    auto& cell = Ui::Group(parent, "Carte " + change.card, place).AddSibling<CardProgress>();
    // Build and its helpers read the change, so it has to be stored first.
    cell.change = change;
    cell.Build(beside);
    return cell;
}

void CardProgress::Build(bool beside) {
    const Vec2 room = Get<Rect>()->Size();
    // `below` is the strip for the rail and, when the gains aren't beside the card, for the gains
    // too. Another 22 stay free at the top.
    const float below = beside ? 78 : 140, high = room.y - below - 22;
    // The card is 2:3, limited by height or by width. Beside its gains in a room of 400 x 500,
    // `high` is 400, which would allow 267, but 0.52 * 400 = 208 is less: the card becomes 208 x
    // 312.
    const float wide = std::min(high * 2 / 3, beside ? 0.52f * room.x : room.x - 40);
    const float left = beside ? 12 : (room.x - wide) / 2;
    AddCard(Place{{0, 1}, {0, 1}, {0, 1}, {left, -22}, {wide, 1.5f * wide}});
    rail =
        Ui::BallRail(*this, Place{{0, 0}, {1, 0}, {0.5f, 0}, {beside ? -14.0f : 0.0f, below - 70}, {-44, 58}}, false);
    value = GameUi::Title(*rail, "Valeur", {.size = 36, .smallest = 26, .place = Fill(12, 2, 12, 2)});
    AddGains(beside, left + wide);
    // Set before the first Show; from 0, that call would take the starting level for a new one and
    // play the sound.
    shownLevel = CardProgression::LevelFor(change.before);
    Show(0);
}

void CardProgress::AddCard(Place place) {
    Rect& host = Ui::Group(*this, "Portrait", place);
    const Vec2 size = host.Size();
    light = Ui::Box(host, "Lumiere",
                    {.place = At(Anchor::Centre, Vec2(1.9f * size.x, 1.6f * size.y)),
                     .color = Color::Hex(0xFFD75C, 0.85f),
                     .sprite = Ui::SoftGlow()});
    if (const PlayerCard* card = CollectionCatalog::FindPlayer(change.card)) {
        Rect& frame = Ui::Group(host, "Cadre");
        // The picture keeps the level from before the match throughout the animation; only the
        // sign below it tells the new one.
        auto look = PlayerCardLook::Tile(*card, CardProgression::LevelFor(change.before), true);
        look.corners = CardProgression::LevelFor(change.after) == look.level;  // else the level sign covers them
        CollectibleCardView::Create(frame, look);
    } else {  // a card that this version of the game doesn't have
        Plate& blank = GameUi::Panel(host, "Inconnue", Fill(), GameUi::Look(Tone::Dark));
        GameUi::Title(blank, "Initiale", {.text = "?", .size = 90, .place = Fill(10, 60, 10, 10)});
        GameUi::Text(blank, "Nom", {.text = change.card, .size = 32, .smallest = 18, .place = FromBottom(16, 44, 10)});
    }
    PlateLook gold = GameUi::Look(Tone::Gold);
    gold.radius = 32, gold.depth = 6, gold.shadow = 0.3f;
    // 2 up to a width of 187.5, then falling: a card 300 wide gives 32 - 48 = -16.
    const float up = std::min(2.0f, 32 - 0.16f * size.x);  // lower on a large card, to hide its dark corners
    Plate& sign =
        GameUi::Panel(host, "Niveau gagne", Around({0.5f, 1}, {std::max(214.0f, size.x + 20), 64}, {0, up}), gold);
    level = GameUi::Title(sign, "Niveau", {.size = 44, .smallest = 30, .place = Fill(16, 8, 16, 4)});
    // Show hides the whole sign through this until a level has been gained.
    badge = sign.GetRect();
}

void CardProgress::AddGains(bool beside, float cardEnd) {
    // A loss of experience is shown as "+0".
    const std::string won = "+" + std::to_string(std::max(0, change.after - change.before));
    Rect& gains = beside ? Ui::Group(*this, "Gains", Fill(cardEnd + 8, 90, 26, 26))
                         : Ui::Group(*this, "Gains", FromBottom(8, 56, 6));
    const bool scored = change.goals > 0;
    if (beside) {
        GameUi::Title(gains, "Gain", {.text = won, .size = 56, .place = FromTop(4, 64), .color = GameUi::Gold});
        GameUi::Text(gains, "XP", {.text = "XP", .size = 38, .place = FromTop(66, 44), .color = GameUi::Gold});
    } else {
        // With goals to show, the gain keeps to the left 56% of the strip.
        GameUi::Title(
            gains, "Gain",
            {.text = won + " XP", .size = 46, .place = scored ? Share(0, 0, 0.56f, 1) : Fill(), .color = GameUi::Gold});
    }
    if (!scored) return;
    Rect& goals =
        Ui::Group(gains, "Buts", beside ? Around({0.5f, 1}, {142, 64}, {0, -156}) : Around({0.79f, 0.5f}, {136, 56}));
    Ui::Box(goals, "Ballon",
            {.place = At(Anchor::Left, Vec2(goals.Size().y)),
             .sprite = Resources::Load<Sprite>("Collection/ball_cuir"),
             .keepAspect = true});
    GameUi::Title(goals, "Nombre",
                  {.text = "×" + std::to_string(change.goals),
                   .size = 42,
                   .place = Fill(goals.Size().y + 6, 0, 0, 0),
                   .align = Align::Left});
}

void CardProgress::Show(float share) {
    // Whole points, so the number and the rail agree: from 100 to 400, a share of 0.5 gives 250.
    const int xp = int(std::nearbyint(glm::mix(float(change.before), float(change.after), Clamp01(share))));
    const int reached = CardProgression::LevelFor(xp), began = CardProgression::LevelFor(change.before);
    // The bounds of the level reached at this moment, so the rail starts again at each new level.
    const int from = SquadProgression::XpForLevel(reached), to = SquadProgression::XpForLevel(reached + 1);
    const auto shareOf = [&](int points) { return Clamp01(float(points - from) / float(to - from)); };
    // At the top level the rail is simply full, and shareOf with its division isn't used.
    if (reached >= CardProgression::MaxLevel) {
        rail->Compare(0, 1);
        value->SetText(Texts::Get("Progress_Max", "MAX"));
    } else {
        // The first value marks where the card stood before the match. Once a level is gained it
        // is 0, since all points within the new level were won now. In a level from 200 to 300,
        // going from 250 to 280 compares 0.5 with 0.8.
        rail->Compare(reached == began ? shareOf(change.before) : 0, shareOf(xp));
        value->SetText(Texts::Get("Progress_Xp", "{0} / {1} XP", {xp - from, to - from}));
    }
    const bool rose = reached > began;
    light->SetEnabled(rose);
    badge->Object().SetActive(rose);
    level->SetText(ToUpper(reached >= CardProgression::MaxLevel
                               ? Texts::Get("Progress_LevelMax", "Niv. {0} max", {reached})
                               : Texts::Get("Progress_Level", "Niv. {0}", {reached})));
    // Several levels passed in one step, as when the player skips, give a single sound. A smaller
    // share lowers shownLevel again.
    if (reached > shownLevel) Punch(*level);
    shownLevel = reached;
}

}  // namespace Vorlane
