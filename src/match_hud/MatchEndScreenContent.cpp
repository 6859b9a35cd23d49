// MatchEndScreen's texts, pictures and statistics.

#include <algorithm>

#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Living.h"
#include "match_hud/MatchEndScreen.h"
#include "match_hud/VictoryCelebration.h"
#include "match_scene/MatchCards.h"
#include "ui/GameUi.h"
#include "ui/MatchUi.h"
#include "ui/SoundManager.h"
#include "ui/TeamVisuals.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

namespace {

constexpr Color VictoryColor{1, 0.72f, 0.2f}, DefeatColor{0.36f, 0.42f, 0.5f}, DrawColor{0.62f, 0.72f, 0.65f};

std::string PlayerName(const MatchContext& context, int slot, int pionId) {
    // A player missing from the lineup, or one without a name, is called by number, counted from
    // 1: id 0 becomes "Pion 1".
    const LineupSlot* player = context.GetLineup(slot).Find(pionId);
    if (player && !player->displayName.empty()) return player->displayName;
    return Texts::Get("End_Pion", "Pion {0}", {pionId + 1});
}

}  // namespace

void MatchEndScreen::FillBanner(const MatchContext& context) {
    std::string text = Texts::Get("End_Draw", "MATCH NUL");
    Color color = DrawColor;
    // With two players on one device there is no local winner or loser, so the goals decide and
    // the banner names the winning side. Otherwise the outcome's result decides.
    if (context.opponentKind == OpponentKind::LocalHotSeat) {
        if (winnerSlot >= 0) {
            text = Texts::Get("End_Winner", "{0} GAGNE !", {ToUpper(context.GetDisplayLabel(winnerSlot))});
            color = VictoryColor;
        }
    } else if (outcome.result != MatchResult::Draw) {
        const bool won = outcome.result == MatchResult::Win;
        text = won ? Texts::Get("End_Victory", "VICTOIRE") : Texts::Get("End_Defeat", "DÉFAITE");
        // The result can be a win or a loss although the goals are level. The text then says so,
        // but the ribbon keeps the draw's colour and the rays stay invisible.
        if (winnerSlot >= 0) color = won ? VictoryColor : DefeatColor;
    }
    look.result->SetText(std::move(text));
    look.rays->SetColor(Color(1, 0.82f, 0.45f, color == VictoryColor ? 0.2f : 0));
    look.ribbon->SetColor(color);
}

void MatchEndScreen::FillTeams(const MatchContext& context) {
    for (int slot : {0, 1}) {
        const auto& side = look.sides[size_t(slot)];
        const TeamVisual visual = Matches::LookOf(slot, context);
        side.ring->SetColor(visual.color);
        side.crest->SetSprite(visual.crest);
        side.crest->SetEnabled(visual.crest != nullptr);
        side.name->SetText(visual.displayName);
        // Marks the local player's own side. On a shared device neither side is marked.
        if (context.opponentKind != OpponentKind::LocalHotSeat && slot == context.localSlot)
            side.name->SetColor(MatchUi::Gold);
        if (slot == winnerSlot) {
            // Changes a copy of the current look, so that the plate keeps its other settings.
            PlateLook winner = side.panel->Look();
            winner.golden = true;
            side.panel->SetLook(winner);
        }
        ShowScorers(context, slot);
    }
}

/// Shows the top scorer's card and all scorers' names. A side without a scorer shows its crest instead.
void MatchEndScreen::ShowScorers(const MatchContext& context, int slot) {
    PlayerContribution best;
    for (const PlayerContribution& player : outcome.ContributionsFor(slot)) {
        if (player.goalsScored < 1) continue;
        look.AddScorer(slot, PlayerName(context, slot, player.pionId), player.goalsScored);
        // Strictly greater, so among equal scorers the first in the list gets the card: with 2, 2
        // and 1 goals it is the first one.
        if (player.goalsScored > best.goalsScored) best = player;
    }
    if (best.goalsScored < 1) return;
    // A scorer who isn't in the lineup is still listed by name, but gets no card.
    const LineupSlot* player = context.GetLineup(slot).Find(best.pionId);
    const auto face = player ? MatchCards::Face(player->cardId, player->level) : std::nullopt;
    if (face) CollectibleCardView::Create(*look.sides[size_t(slot)].hero, *face);
}

void MatchEndScreen::FillStats(const MatchContext& context) {
    for (int slot : {0, 1}) {
        look.sides[size_t(slot)].shots->SetText(std::to_string(outcome.shots[size_t(slot)]));
        look.sides[size_t(slot)].accuracy->SetText(Accuracy(slot));
    }
    look.turns->SetText(Texts::Get("End_Turns", "Tours joués : {0}", {outcome.turnsPlayed}));
    const bool earnsPoints = context.opponentKind == OpponentKind::Ai && Matches::Plan().saveResult;
    // The flag is tested instead of the text, because an empty override is valid and hides the
    // row. Without an override, points appear only against the AI and only if the plan saves the
    // result.
    ShowReward(hasRewardOverride ? rewardOverride
               : earnsPoints     ? Texts::ChoosePlural(
                                       Texts::Get("End_Points", "+{0} point(s) au classement", {outcome.pointsEarned}))
                             : "");
    OfferNextMatch();
}

/// Own goals by the opponent count, so that a side with goals never shows 0 %; goals awarded after a forfeit don't.
std::string MatchEndScreen::Accuracy(int slot) const {
    // With 4 shots, one goal and one own goal by the opponent, the side shows 50 %. Own goals need
    // no shot of this side, so 1 shot and 2 goals would give 200 % without the cap. Half values
    // round to the even number: 1 goal from 8 shots is 12.5 and shows 12 %. Without shots, the
    // dash also avoids a division by zero.
    const int taken = outcome.shots[size_t(slot)];
    if (taken < 1) return "-";
    int goals = 0;
    for (const PlayerContribution& player : outcome.contributions)
        goals += player.slot == slot ? player.goalsScored : player.ownGoals;
    return std::to_string(std::min(100, RoundHalfEven(100.0 * goals / taken))) + " %";
}

void MatchEndScreen::SetRewardText(std::string text, std::string competition) {
    // May be called before or after the screen appears. Beforehand the texts are only stored, and
    // FillStats() picks up the override later; afterwards the row changes at once. `competition`
    // is set first, so that the Arrange() inside ShowReward() already works with both new texts.
    look.competition = std::move(competition);
    rewardOverride = std::move(text);
    hasRewardOverride = true;
    if (look.window->Active()) ShowReward(rewardOverride);
}

void MatchEndScreen::ShowReward(const std::string& text) {
    // Showing or hiding the row changes the space that the rest needs, hence the new arrangement
    // at the end.
    look.reward->Object().SetActive(!text.empty());
    look.rewardLine = text;
    Arrange();
}

Button& MatchEndScreen::AddOffer(std::string name) {
    Button& button = GameUi::Button(*look.buttons, std::move(name),
                                    {.text = " ", .size = 40, .place = At(Anchor::Centre, {400, 140})});
    // Goes before the buttons that are already in the row. The reference stays with the caller,
    // who must activate the button to show it.
    button.Object().MoveFirst();
    button.Object().SetActive(false);
    return button;
}

void MatchEndScreen::Celebrate(const MatchContext& context) {
    // On a shared device any winner is sitting at it, so each decided match is celebrated.
    // Otherwise only the local player's win counts.
    const bool won =
        context.opponentKind == OpponentKind::LocalHotSeat ? winnerSlot >= 0 : outcome.result == MatchResult::Win;
    if (!won || UiExperiencePreferences::ReducedMotion()) return;
    // Only the text swells: the ribbon already has an animation.
    VictoryCelebration::Play(*look.window->Get<Rect>(), &look.result->GetRect());
}

void MatchEndScreen::PlaySound(const MatchContext& context) {
    // The defeat clip needs both a lost result and a difference in goals. Draws, shared-device
    // matches and losses with level goals all use the victory clip.
    const bool lost =
        winnerSlot >= 0 && outcome.result == MatchResult::Loss && context.opponentKind != OpponentKind::LocalHotSeat;
    const auto& clip = lost ? defeatClip : victoryClip;
    SoundManager::Here().PlaySFX(clip);
}

}  // namespace Vorlane::Match::Runtime
