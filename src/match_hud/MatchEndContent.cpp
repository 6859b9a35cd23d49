// What the end screen says.

#include <algorithm>

#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Living.h"
#include "match_hud/MatchEndScreen.h"
#include "match_hud/VictoryCelebration.h"
#include "match_scene/MatchCards.h"
#include "match_scene/MatchRunner.h"
#include "ui/MatchUi.h"
#include "ui/SoundManager.h"
#include "ui/TeamVisuals.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

namespace {

// Labels are optional: a missing one is skipped, so callers needn't check.
void Write(Label* label, std::string text) {
    if (label) label->SetText(std::move(text));
}

// Ids count from 0 but are shown from 1: a nameless pion 0 gets the number 1.
std::string PlayerName(const MatchContext& context, int slot, int pionId) {
    const LineupSlot* player = context.GetLineup(slot).Find(pionId);
    if (player && !player->displayName.empty()) return player->displayName;
    return Texts::Get("End_Pion", "Pion {0}", {pionId + 1});
}

}  // namespace

// Starts from a draw and overrides it. In a hot seat both players share the screen, so the winner
// is named; otherwise the result is told from the player's view. A result without a winner slot
// keeps the draw colour.
void MatchEndScreen::FillBanner(const MatchContext& context) {
    std::string text = Texts::Get("End_Draw", "MATCH NUL");
    Color color = drawColor;
    if (context.opponentKind == OpponentKind::LocalHotSeat) {
        if (winnerSlot >= 0) {
            text = Texts::Get("End_Winner", "{0} GAGNE !", {ToUpper(context.GetDisplayLabel(winnerSlot))});
            color = victoryColor;
        }
    } else if (outcome.result != MatchResult::Draw) {
        const bool won = outcome.result == MatchResult::Win;
        text = won ? Texts::Get("End_Victory", "VICTOIRE") : Texts::Get("End_Defeat", "DÉFAITE");
        if (winnerSlot >= 0) color = won ? victoryColor : defeatColor;
    }
    Write(bannerText, std::move(text));
    // The chosen colour doubles as the sign of victory, so victoryColor must differ from the other
    // two or the rays would show behind them as well.
    if (rays) rays->SetColor(Color(1, 0.82f, 0.45f, color == victoryColor ? 0.2f : 0));
    if (!bannerBackground) return;
    const auto& ribbon = bannerBackground->GetSprite();
    const bool coloured = ribbon && ribbon == MatchUi::RibbonArt();  // the title ribbon has its own colours
    bannerBackground->SetColor(coloured ? Color::White : color);
}

void MatchEndScreen::FillTeams(const MatchContext& context) {
    for (int slot : {0, 1}) {
        const Side& side = sides[size_t(slot)];
        const TeamVisual visual = Matches::LookOf(slot, context);
        if (side.ring) side.ring->SetColor(visual.color);
        if (side.crest) {
            side.crest->SetSprite(visual.crest);
            side.crest->SetKeepAspect(true);
            side.crest->SetEnabled(visual.crest != nullptr);
        }
        Write(side.name, visual.displayName);
        if (side.panel && slot == winnerSlot) {
            // Starts from the present look, so that the panel keeps its other settings and only
            // turns golden.
            PlateLook look = side.panel->Look();
            look.golden = true;
            side.panel->SetLook(look);
        }
        ShowScorers(context, slot);
    }
}

/// The best one's card, and all of them by name. A side without a goal shows its crest in their place.
void MatchEndScreen::ShowScorers(const MatchContext& context, int slot) {
    const Side& side = sides[size_t(slot)];
    std::vector<std::string> lines;
    PlayerContribution best;
    for (const PlayerContribution& player : outcome.ContributionsFor(slot)) {
        if (player.goalsScored < 1) continue;
        lines.push_back(PlayerName(context, slot, player.pionId));
        if (player.goalsScored > 1) lines.back() += " ×" + std::to_string(player.goalsScored);
        // Strictly greater, so on a tie the first one listed stays: with 2, 1 and 2 goals the
        // first player gets the card.
        if (player.goalsScored > best.goalsScored) best = player;
    }
    Write(side.scorers, Join(lines, "\n"));
    const LineupSlot* player = context.GetLineup(slot).Find(best.pionId);
    // Without a scorer `best` is still the default value and its id means nobody, hence the check
    // for empty lines.
    const auto face = player && !lines.empty() ? MatchCards::Face(player->cardId, player->level) : std::nullopt;
    if (side.hero && face) CollectibleCardView::Create(*side.hero, *face);
    if (side.badge)
        side.badge->Set(lines.empty() ? At(Anchor::Centre, {300, 300}) : At(Anchor::BottomRight, {150, 150}, {-17, 0}));
}

void MatchEndScreen::FillStats(const MatchContext& context) {
    for (int slot : {0, 1}) {
        Write(sides[size_t(slot)].shots, std::to_string(shots[size_t(slot)]));
        Write(sides[size_t(slot)].accuracy, Accuracy(slot));
    }
    Write(turnsText, Texts::Get("End_Turns", "Coups joués : {0}", {outcome.turnsPlayed}));
    const bool earnsPoints = context.opponentKind == OpponentKind::Ai && Matches::Plan().countsForProfile;
    // An override wins even when it is empty, which hides the row; that is why a separate flag
    // records it. Otherwise points are shown only against the AI and in matches that count for the
    // profile.
    ShowReward(hasRewardOverride ? rewardOverride
               : earnsPoints     ? Texts::Get("End_Points", "+{0} points au classement", {outcome.pointsEarned})
                                 : "");
    OfferNextMatch();
}

/// A side's own goals only: what the opponent put into its own net was nobody's shot here.
std::string MatchEndScreen::Accuracy(int slot) const {
    const int taken = shots[size_t(slot)];
    // Also keeps the division below from having a zero divisor.
    if (taken < 1) return "-";
    int goals = 0;
    for (const PlayerContribution& player : outcome.ContributionsFor(slot)) goals += player.goalsScored;
    // 2 goals from 3 shots give 67 %, and 1 from 8 gives 12 %, as 12.5 rounds to the even number.
    // The cap holds if more goals than shots were counted.
    return std::to_string(std::min(100, RoundHalfEven(100.0 * goals / taken))) + " %";
}

// Can be called before or after the screen appears: the text is stored for FillStats, and written
// at once if the content is already visible.
void MatchEndScreen::SetRewardText(std::string text) {
    rewardOverride = std::move(text);
    hasRewardOverride = true;
    if (content && content->Active()) ShowReward(rewardOverride);
}

void MatchEndScreen::ShowReward(const std::string& text) {
    // Must come before FitFrame, which leaves inactive rows out of the height.
    if (rewardRow) rewardRow->SetActive(!text.empty());
    Write(rewardText, text);
    FitFrame();
}

// Makes the frame just high enough for its lowest active row. This relies on rows anchored to the
// frame's upper edge, where positions further down are negative.
void MatchEndScreen::FitFrame() {
    if (!frame) return;
    constexpr float Margin = 38;
    float height = 0;
    for (const Rect& row : Living(rows)) {
        if (!row.Object().ActiveSelf()) continue;
        const Place& place = row.Where();
        // The row's lower edge, as a distance down from its anchor: pivot 1, height 60 and
        // position -200 give 260, and so a frame of 298.
        height = std::max(height, place.pivot.y * place.size.y - place.position.y);
    }
    frame->SetHeight(height + Margin);
}

void MatchEndScreen::Celebrate(const MatchContext& context) {
    // In a hot seat any winner is celebrated, since both players are watching; otherwise only the
    // player's own victory is.
    const bool won =
        context.opponentKind == OpponentKind::LocalHotSeat ? winnerSlot >= 0 : outcome.result == MatchResult::Win;
    if (!won || !content || UiExperiencePreferences::ReducedMotion()) return;
    // The ribbon has its own entrance; its words swell on top of that.
    VictoryCelebration::Play(*content->Get<Rect>(), bannerText ? &bannerText->GetRect() : nullptr);
}

void MatchEndScreen::PlaySound(const MatchContext& context) {
    // The defeat clip needs a real loser in front of the screen. Everything else, including a draw
    // or any hot seat result, plays victoryClip.
    const bool lost =
        winnerSlot >= 0 && outcome.result == MatchResult::Loss && context.opponentKind != OpponentKind::LocalHotSeat;
    const auto& clip = lost ? defeatClip : victoryClip;
    SoundManager::Here().PlaySFX(clip);
}

}  // namespace Vorlane::Match::Runtime
