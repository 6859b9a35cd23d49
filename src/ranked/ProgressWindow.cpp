/*
 * Shows what a match brought: rating or cup, money and cards, or instead the result of a campaign
 * stage. The gains arrive as JSON in the window's subject, which GetFrame reads for the size and
 * Build reads again for the content. Build collects the animated parts, OnFrame moves each by its
 * own delay and duration, and Finish puts them all at their end. `finished` and `elapsed` outlast
 * a rebuild, so a resized window carries on where it was.
 */
#include "ranked/ProgressWindow.h"

#include <algorithm>

#include "base/Text.h"
#include "base/Texts.h"
#include "cards/Kingdoms.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "player/AdventureService.h"
#include "player/GameContentText.h"
#include "player/RankedService.h"
#include "player/TournamentService.h"
#include "ranked/CardProgress.h"
#include "ranked/RatingProgress.h"
#include "ui/Amount.h"
#include "ui/GameUi.h"
#include "ui/MotionAndSound.h"
#include "ui/PlayerCardLook.h"

namespace Vorlane {
namespace {

// Cards after the sixth are left out.
constexpr size_t MostCards = 6;
constexpr float ClubHeight = 252, MoneyWidth = 523, Gap = 28;

/// Points are only given in the group stage.
std::string TournamentLine(const OnlineTournamentProgress& tournament) {
    std::vector<std::string> line;
    if (!tournament.stage.empty()) line.push_back(TournamentService::StageName(tournament.stage));
    // A tournament without stages always shows its points, even 0; a stage other than "group"
    // shows them only when there are some.
    if (tournament.stage.empty() || tournament.stage == "group" || tournament.points > 0)
        line.push_back(Texts::ChoosePlural(Texts::Get("Progress_TournamentPoints", "+{0} pt(s) au tournoi · total {1}",
                                                      {tournament.points, tournament.total})));
    return GameContentText::Translate(tournament.title, tournament.title_key) + "\n" + Join(line, " · ");
}

/// One or two plates with a gap between them.
Place MoneyPlace(size_t index, size_t count, bool sideBySide) {
    // A single plate takes the middle half of a wide block, or all of a narrow one.
    if (count == 1) return sideBySide ? Share(0.25f, 0, 0.75f, 1) : Fill();
    const bool first = index == 0;
    Place place;
    if (sideBySide) {
        place = first ? Share(0, 0, 0.5f, 1) : Share(0.5f, 0, 1, 1);
        // Each half loses 14 and moves 7 outwards. The outer edges thus stay in place and both
        // inner edges lie 14 from the middle, which makes the gap of 28.
        place.size.x = -Gap / 2;
        place.position.x = first ? -Gap / 4 : Gap / 4;
    } else {
        place = first ? Share(0, 0.5f, 1, 1) : Share(0, 0, 1, 0.5f);
        place.size.y = -Gap / 2;
        place.position.y = first ? Gap / 4 : -Gap / 4;
    }
    return place;
}

std::string CampaignResult(const AdventureResult& stage) {
    // Tested before `won`, so that completing the campaign hides the count of distinctions.
    if (stage.completed) return Texts::Get("Adventure_WorldChampion", "Champion de Zezadod !");
    if (stage.won) return Texts::Get("Adventure_Distinctions", "Distinctions : {0}/3", {stage.best_stars});
    return Texts::Get("Adventure_TryAgain", "Étape à rejouer");
}

}  // namespace

bool ProgressWindow::IsTall() const {
    const Vec2 screen = Get<Rect>()->Size();
    // A 1600 x 1200 screen is tall, since 1600 < 1800; one of exactly 3:2 isn't.
    return screen.x < 1.5f * screen.y;
}

/// The window's size, as small as its content allows.
Vec2 ProgressWindow::SizeFor(const MatchGains& shown) const {
    constexpr float AroundClub = 300, MoneyHeight = 142;
    // The same precedence as in Build: a campaign result comes before all else. Sizes here have to
    // match the blocks that Build places.
    if (shown.progress.HasAdventure()) return IsTall() ? Vec2(1800, 900) : Vec2(1800, 800);
    if (shown.progress.HasCards()) return IsTall() ? Vec2(1800, 1260) : Vec2(2130, 946);
    // Money adds height only on a tall screen, where it has a row of its own: 252 + 300 + 142 =
    // 694 instead of 552. On a wide one it stands beside the club.
    return IsTall() ? Vec2(1800, ClubHeight + AroundClub + (shown.HasMoney() ? MoneyHeight : 0))
                    : Vec2(2130, ClubHeight + AroundClub);
}

Window::Frame ProgressWindow::GetFrame() const {
    return {.title = Texts::Get("Progress_Title", "PROGRESSION"),
            .size = SizeFor(FromJson<MatchGains>(Subject()).value_or(MatchGains())),
            .middle = {0, -26},
            .veil = 0.9f,
            .cross = false};
}

void ProgressWindow::Build(Rect& page) {
    // Kept as a member because the Add methods below read it.
    gains = FromJson<MatchGains>(Subject()).value_or(MatchGains());
    // The parts are created anew on each build, so references to those of an earlier build have to
    // go.
    animations.clear();
    // Starts with the label for skipping; Finish changes it, so the button must exist before the
    // end of this method.
    button = GameUi::Button(page, "Continuer",
                            {.text = Texts::Get("Progress_Skip", "PASSER"),
                             .size = 76,
                             .tone = Tone::Gold,
                             .place = At(Anchor::Bottom, {793, 138}, {0, -18})});
    button->Clicked.Add(this, &ProgressWindow::Press);
    const auto& progress = gains.progress;
    const bool money = gains.HasMoney();
    // A campaign adds no animated part, so its page is finished at once.
    if (progress.HasAdventure()) {
        AddCampaign(page);
    } else if (IsTall()) {
        AddClub(Ui::Group(page, "Club", FromTop(-10, ClubHeight, -14)));
        if (money) AddMoney(Ui::Group(page, "Gains", FromTop(ClubHeight + 18, 124, -14)), true);
        // Below the money, which ends at 252 + 18 + 124 = 394, the cards start at 420; without
        // money they move up to 302.
        AddCards(Ui::Group(page, "Cartes", Fill(-14, 146, -14, ClubHeight + (money ? 168 : 50))), false);
    } else {
        Rect& head = Ui::Group(page, "Bilan", FromTop(-10, ClubHeight, -14));
        // Leaves 523 + 28 = 551 free at the right for the money.
        AddClub(Ui::Group(head, "Club", Fill(0, 0, money ? MoneyWidth + Gap : 0, 0)));
        if (money) AddMoney(Ui::Group(head, "Gains", Place{{1, 0}, {1, 1}, {1, 0.5f}, {0, 0}, {MoneyWidth, 0}}), false);
        AddCards(Ui::Group(page, "Cartes", Fill(-14, 150, -14, ClubHeight + 14)), true);
    }
    // After a rebuild of a finished window, the new parts stand at their start and the button
    // offers to skip again; Finish corrects both.
    if (finished || animations.empty()) Finish();
}

// --- content ---

void ProgressWindow::AddClub(Rect& block) {
    // A rating takes the whole block, so a tournament's line appears only in matches without one.
    if (gains.rating) {
        auto& rating = RatingProgress::Add(block, *gains.rating, Fill());
        rating.delay = 0.25f, rating.duration = 1.4f;
        animations.push_back(rating);
        return;
    }
    Plate& plate = GameUi::Panel(block, "Sans Elo", Fill(), {.radius = 38, .depth = 12});
    const auto& ranked = The<RankedService>();
    // A tournament with an empty id is treated as none, and the player reads that the match
    // doesn't count for the ranking.
    const bool cup = gains.progress.tournament && !gains.progress.tournament->id.empty();
    // The rating is known only once the ranked profile has loaded; until then a general picture
    // stands in for the division.
    const auto division = ranked.Loaded() ? Resources::Load<Sprite>(Division::Icon(DivisionOf(ranked.Current().rating)))
                                          : MatchUi::Art("Home/mode_ranked");
    Ui::Box(plate, "Division",
            {.place = Around({0, 0.5f}, Vec2(204), {145, 6}),
             .sprite = cup ? MatchUi::Art("Home/mode_tournament") : division,
             .keepAspect = true});
    GameUi::Text(plate, "Texte",
                 {.text = cup ? TournamentLine(*gains.progress.tournament)
                              : Texts::Get("Progress_NoElo", "Ce match ne compte pas au classement."),
                  .size = 46,
                  .place = Fill(280, 30, 40, 20),
                  .color = cup ? GameUi::Gold : GameUi::Muted,
                  .align = Align::Left,
                  .wrap = true});
}

void ProgressWindow::AddMoney(Rect& block, bool sideBySide) {
    struct Part {
        Currency currency;
        // Refers to the optional in `gains`, not to the temporary list below, so the copies in
        // `parts` stay valid after the loop.
        const std::optional<OnlineCurrencyChange>& change;
    };
    std::vector<Part> parts;
    // A currency at its daily limit is listed even with nothing gained: "+0" with the note
    // explains why.
    for (const Part& part :
         {Part{Currency::Pieces, gains.progress.pieces}, {Currency::Billets, gains.progress.billets}})
        if (part.change && (part.change->gained > 0 || part.change->capped)) parts.push_back(part);
    for (size_t i = 0; i < parts.size(); ++i) {
        const Place place = MoneyPlace(i, parts.size(), sideBySide);
        Plate& plate = GameUi::Panel(block, "Monnaie", place, GameUi::Look(Tone::Dark));
        const bool capped = parts[i].change->capped;
        Ui::Box(plate, "Icone",
                {.place = At(Anchor::Left, {88, 88}, {38, 5}),
                 .sprite = Amount::Icon(parts[i].currency),
                 .keepAspect = true});
        // With the note below it, the number is smaller and its box starts at 50 instead of 8.
        GameUi::Title(plate, "Gain",
                      {.text = "+" + GameUi::GroupDigits(parts[i].change->gained),
                       .size = capped ? 58.0f : 72.0f,
                       .place = Fill(130, capped ? 50 : 8, 40, 4),
                       .color = Amount::Ink(parts[i].currency)});
        if (capped)
            GameUi::Text(plate, "Plafond",
                         {.text = Texts::Get("Progress_CoinsCapped", "plafond du jour atteint"),
                          .size = 32,
                          .smallest = 26,
                          .place = Place{{0, 0}, {1, 0}, {0.5f, 0}, {50, 18}, {-160, 38}},
                          .color = GameUi::Muted});
    }
}

void ProgressWindow::AddCards(Rect& row, bool beside) {
    if (!gains.progress.HasCards()) return;
    const auto& cards = *gains.progress.cards;
    const size_t count = std::min(cards.size(), MostCards);
    // At least five columns, so that few cards don't grow too wide. In a row of 2000, three cards
    // are 400 wide each and start at 400, which centres them; six are 333 wide.
    const float wide = row.Size().x / float(std::max<size_t>(count, 5)),
                first = (row.Size().x - wide * float(count)) / 2;
    for (size_t i = 0; i < count; ++i) {
        const Place place{{0, 0}, {0, 1}, {0, 0.5f}, {first + wide * float(i), 0}, {wide, 0}};
        auto& card = CardProgress::Add(row, cards[i], place, beside);
        // The cards start one after another: the sixth begins at 0.6 + 0.6 = 1.2 seconds and ends
        // at 2.4.
        card.delay = 0.6f + 0.12f * float(i), card.duration = 1.2f;
        animations.push_back(card);
    }
}

/// Campaign stages have no rating or experience, so they get a page of their own.
void ProgressWindow::AddCampaign(Rect& page) {
    const AdventureResult& stage = *gains.progress.adventure;
    const auto kingdom = Kingdom(stage.kingdom);
    Rect& room = Ui::Group(page, "Bilan de campagne", Fill(40, 160, 40, 20));
    Ui::Box(room, "Embleme du royaume",
            {.place = Share(0, 0.1f, 0.3f, 0.95f), .sprite = PlayerCardLook::EmblemOf(kingdom), .keepAspect = true});
    Rect& words = Ui::Group(room, "Textes", Share(0.34f, 0.1f, 1, 0.95f));
    // `bottom` and `top` are shares of the block's height, counted from below. The four lines meet
    // at 0.3, 0.54 and 0.74 without overlapping.
    const auto line = [&](const char* name, std::string text, float size, float bottom, float top, Color color) {
        GameUi::Text(words, name,
                     {.text = std::move(text),
                      .size = size,
                      .place = Share(0, bottom, 1, top),
                      .color = color,
                      .align = Align::Left});
    };
    line("Royaume", Kingdoms::Name(kingdom), 72, 0.74f, 1, GameUi::Gold);
    line("Etape", AdventureService::StageName(stage.kind), 46, 0.54f, 0.74f, GameUi::Muted);
    line("Resultat", CampaignResult(stage), 56, 0.3f, 0.54f, Color::White);
    // Coins are tested first. A stage won without any was rewarded before, and what remains is a
    // defeat.
    line("Recompense",
         stage.pieces > 0 ? "+" + Texts::Get("Content_Coins", "{0} pièces", {GameUi::GroupDigits(stage.pieces)})
         : stage.won      ? Texts::Get("Adventure_NoRepeatReward", "Récompense déjà reçue")
                          : Texts::Get("Adventure_FreeRetry", "Tu peux réessayer gratuitement."),
         46, 0.05f, 0.3f, stage.pieces > 0 ? GameUi::Gold : GameUi::Muted);
}

// --- animation and closing ---

void ProgressWindow::OnFrame() {
    // Comes before the test of `finished`, since a window at rest must follow a new size too.
    RebuildOnResize();
    if (finished) return;
    elapsed += Time::RealDelta();
    bool arrived = true;
    for (const Ref<ProgressAnimation>& part : animations) {
        // Stays 0 during the delay, when the difference is negative.
        const float share = Clamp01((elapsed - part->delay) / part->duration), left = 1 - share;
        // Fast at first, then slowing down: the first card, after 1.2 seconds, has a share of 0.5
        // and shows 1 - 0.125 = 0.875. With reduced motion, a part jumps to its end as soon as its
        // delay is over.
        part->Show(ReducedMotion() && share > 0 ? 1 : 1 - left * left * left);
        // Judged by time, not by what is shown, so with reduced motion the button still offers to
        // skip until the last duration has passed.
        arrived &= share >= 1;
    }
    if (arrived) Finish();
}

// May run repeatedly: when the time is over, on a press, and from Build.
void ProgressWindow::Finish() {
    finished = true;
    // Needed when the player skips, as the parts may be anywhere, or not have started.
    for (const Ref<ProgressAnimation>& part : animations) part->Show(1);
    GameUi::Caption(*button).SetText(Texts::Get("Progress_Continue", "CONTINUER"));
}

void ProgressWindow::Press() {
    if (finished)
        Close();
    else
        Finish();
}

// Goes the same way as the button, so while the animation runs, going back skips it and leaves the
// window open.
bool ProgressWindow::Back() {
    Press();
    return true;
}

}  // namespace Vorlane
