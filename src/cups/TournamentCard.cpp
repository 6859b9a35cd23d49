/*
 * Fills a tournament's card from top to bottom: coloured head, title, description, rules, prizes
 * and the player's situation. The parts sit in fixed bands, with the title at 186 to 252, the
 * description from 308, the rules down to 516 and the prizes from 520 to 678. Only the border
 * between description and rules moves: AddDescription returns where it ends, and AddRules fits as
 * many lines as remain. A change to one band therefore has to respect its neighbours.
 */
#include "cups/TournamentCard.h"

#include <algorithm>
#include <utility>

#include "base/Text.h"
#include "base/Texts.h"
#include "cups/CupLook.h"
#include "cups/TournamentTexts.h"
#include "player/CollectionService.h"
#include "player/TournamentService.h"
#include "ui/RemotePicture.h"

namespace Vorlane {
namespace {

struct HeadColors {
    uint32_t top, bottom;
};
constexpr HeadColors League{0x8B62D0, 0x53348F};
constexpr HeadColors Others[] = {{0x2FA898, 0x14695F}, {0xD8843E, 0x9A4A26}, {0x3F8FDC, 0x22549C}};

/// A small podium, the picture of leagues.
void AddPodium(Component& head) {
    Rect& podium = Ui::Group(head, "Podium", At(Anchor::Left, {160, 170}, {62, 0}));
    const auto step = [&](float left, float high, Color color) {
        GameUi::Panel(podium, "Marche", At(Anchor::BottomLeft, {58, high}, {left, 2}),
                      {.top = color,
                       .bottom = color,
                       .edge = color,
                       .radius = 6,
                       .line = 5,
                       .depth = 0,
                       .gloss = 0,
                       .shadow = 0});
    };
    // The middle step comes last because it overlaps its neighbours: they span 2 to 60 and 100 to
    // 158, and it covers 51 to 109.
    step(2, 56, Color::Hex(0x35C4A2));
    step(100, 42, Color::Hex(0xFF7A4A));
    step(51, 88, Color::Hex(0xF9B432));
    GameUi::Title(
        podium, "Premier",
        {.text = "1", .size = 50, .place = At(Anchor::BottomLeft, {58, 70}, {51, 12}), .color = Color::Hex(0x7B4A12)});
    Ui::Box(
        podium, "Etoile",
        {.place = At(Anchor::Top, {78, 78}, {0, 4}), .sprite = MatchUi::Art("Tournaments/star"), .keepAspect = true});
}

void AddHead(const Tournament& tournament, Rect& card, int index) {
    // Any format but these two counts as a league, an unknown one included, and gets the podium
    // and the violet head.
    const bool league = tournament.format != "knockout" && tournament.format != "challenge";
    // The card's position picks the colour, so neighbouring cups differ: index 4 gives 4 % 3 = 1,
    // the orange pair.
    const HeadColors colors = league ? League : Others[size_t(index) % std::size(Others)];
    Rect& head = GameUi::Head(card, 174, Color::Hex(colors.top), Color::Hex(colors.bottom));
    Ui::Box(head, "Trait", {.place = FromBottom(-3, 6), .color = GameUi::Line});
    if (league)
        AddPodium(head);
    else
        Ui::Box(head, "Coupe",
                {.place = At(Anchor::Left, {160, 160}, {62, 0}),
                 .sprite = MatchUi::Art("Tournaments/icon_cup"),
                 .keepAspect = true});
    // Added after the podium or cup, which it covers, and before the badges, which stay readable
    // on top. The local poster gives the head something to show before the remote picture has
    // loaded.
    if (!tournament.image_url.empty()) {
        Image& picture = Ui::Box(head, "Illustration", {.sprite = MatchUi::Art("Tournaments/exhibition_champions")});
        picture.AddSibling<AspectFitter>(16 / 9.0f, AspectFitter::EnvelopParent);
        picture.AddSibling<RemotePicture>().Show(tournament.image_url);
    }
    const bool open = tournament.phase == "open", soon = tournament.phase == "upcoming";
    // Phases other than "open" and "upcoming" share the dark badge with muted text.
    PlateLook phase = CupLook::BadgeLook(open ? Tone::Green : soon ? Tone::Gold : Tone::Dark);
    CupLook::AddBadge(head, TournamentTexts::PhaseName(tournament), At(Anchor::TopRight, {100, 58}, {-14, -18}), phase,
                      open || soon ? Color::Hex(0x16330F) : GameUi::Muted);
    CupLook::AddBadge(head, TournamentTexts::FormatName(tournament), At(Anchor::BottomRight, {100, 58}, {-14, 20}),
                      CupLook::BadgeLook(Tone::Dark), Color::White);
}

/// At most two lines. Returns where the rules below begin.
float AddDescription(const Tournament& tournament, Rect& card) {
    constexpr float Top = 308, Most = 84;
    const std::string description = TournamentService::Description(tournament);
    // Without a description the rules begin at 322; with the longest one they begin at 308 + 84 +
    // 6 = 398.
    if (description.empty()) return Top + 14;
    Label& text = GameUi::Text(card, "Description",
                               {.text = description,
                                .size = 34,
                                .color = GameUi::Muted,
                                .align = Align::Left,
                                .wrap = true,
                                .ellipsis = true});
    // The height is measured at the width the text will have, the card less 28 on each side, and
    // only then is the label placed. A longer text is cut to 84 and ends in an ellipsis.
    const float high = std::min(Most, text.PreferredSize(TournamentCard::Width - 56).y);
    text.GetRect().Set(FromTop(Top, high, 28));
    return Top + high + 6;
}

/// Small dark chips, as many as fit above the prizes.
void AddRules(const Tournament& tournament, Rect& card) {
    constexpr float Wide = TournamentCard::Width - 56, Bottom = 516, High = 48, Between = 7;
    const float top = AddDescription(tournament, card);
    // The last line needs no gap below it, hence the added Between. From 322 there is room for 201
    // / 55 = 3 lines, from 398 for 125 / 55 = 2.
    const int lines = int((Bottom + Between - top) / (High + Between));
    Rect& rules = Ui::Group(card, "Regles", FromTop(top, Bottom - top, 28));
    float x = 0;
    int line = 0;
    for (const std::string& text : TournamentTexts::Rules(tournament)) {
        Plate& chip = GameUi::Hollow(rules, text, At(Anchor::TopLeft, {100, High}), High / 2, 0);
        Label& label = GameUi::Text(chip, "Texte", {.text = text, .size = 34, .place = Fill(4, 0, 4, 0)});
        const float width = std::min(label.PreferredSize().x + 36, Wide);
        // The test for x > 0 keeps a chip of the full width from leaving an empty line above it.
        if (x > 0 && x + width > Wide) x = 0, ++line;
        // The chip had to exist for its text to be measured, so one that no longer fits is
        // destroyed. The remaining rules are dropped with it, so the order from
        // TournamentTexts::Rules decides which ones are seen.
        if (line >= lines) return chip.Object().Destroy();
        chip.GetRect().Set(At(Anchor::TopLeft, {width, High}, {x, -(High + Between) * float(line)}));
        x += width + Between;
    }
}

void AddPrizes(const Tournament& tournament, Rect& card) {
    constexpr size_t Shown = 3;
    constexpr float High = 158;
    Rect& prizes = Ui::Group(card, "Recompenses", FromTop(520, High, 28));
    if (tournament.rewards.empty()) {
        GameUi::Text(
            prizes, "Gloire",
            {.text = Texts::Get("Tournament_NoRewards", "Pour la gloire !"), .size = 40, .color = GameUi::Gold});
        return;
    }
    const bool more = tournament.rewards.size() > Shown;
    if (more)
        GameUi::Title(prizes, "Suite",
                      {.text = "…", .size = 44, .place = Share(0.935f, 0, 1, 1), .color = GameUi::Gold});
    // A tile takes a third of the row even if there are fewer prizes. With more than three, the
    // tiles share 94% and the ellipsis stands in the strip at the right.
    const float step = (more ? 0.94f : 1) / Shown;
    // Indexed by the prize's position in the list, so there must be at least `Shown` colours.
    constexpr uint32_t MedalColors[] = {0xFFD15C, 0xD8E0E6, 0xE39A5E};
    for (size_t i = 0; i < std::min(Shown, tournament.rewards.size()); ++i) {
        const RankReward& reward = tournament.rewards[i];
        const Color metal = Color::Hex(MedalColors[i]);
        Place place = Share(float(i) * step, 0, float(i + 1) * step, 1);
        place.size.x = -12;
        Image& edge = Ui::Box(prizes, "Prix", {.place = place, .color = metal.WithAlpha(0.6f), .radius = 20});
        Rect& tile = Ui::Box(edge, "Fond", {.place = Fill(3), .color = Color::Hex(0x0C2F3A), .radius = 18}).GetRect();
        GameUi::Text(tile, "Rang",
                     {.text = TournamentTexts::Ranks(reward),
                      .size = 36,
                      .smallest = 26,
                      .place = FromTop(6, 46, 6),
                      .color = metal});
        float down = 58;
        // std::exchange gives this row the present offset, 58, and moves `down` to 106 for the
        // tickets. Without coins the tickets take the upper place themselves.
        if (reward.pieces > 0)
            CupLook::AddMoney(tile, Currency::Pieces, reward.pieces, 32,
                              At(Anchor::TopLeft, {120, 42}, {22, -std::exchange(down, down + 48)}));
        if (reward.billets > 0)
            CupLook::AddMoney(tile, Currency::Billets, reward.billets, 32, At(Anchor::TopLeft, {120, 42}, {22, -down}));
        // A prize with neither currency would leave the tile blank, so it is described as items.
        if (reward.pieces <= 0 && reward.billets <= 0)
            GameUi::Text(tile, "Objets",
                         {.text = Texts::Get("Tournament_Items", "objets"), .size = 34, .place = Fill(6, 10, 6, 56)});
    }
}

void AddStanding(const Tournament& tournament, Rect& card) {
    // A warning about the squad takes the place of the standing, as there is one text area for
    // both.
    const std::string warning = TournamentTexts::SquadWarning(tournament, The<CollectionService>().Squad());
    GameUi::Text(card, "Situation",
                 {.text = warning.empty() ? TournamentTexts::Standing(tournament) : warning,
                  .size = 36,
                  .smallest = 28,
                  .place = FromBottom(146, 62, 28),
                  .color = GameUi::Gold,
                  .wrap = true});
}

}  // namespace

void TournamentCard::AddContent(const Tournament& tournament, int index, Rect& card) {
    AddHead(tournament, card, index);
    GameUi::Title(card, "Titre",
                  {.text = ToUpper(TournamentService::Title(tournament)),
                   .size = 50,
                   .place = FromTop(186, 66, 28),
                   .align = Align::Left});
    AddRules(tournament, card);
    AddPrizes(tournament, card);
    AddStanding(tournament, card);
}

}  // namespace Vorlane
