/*
 * Sets up a local match for trying out two cards and registers the windows that belong to it.
 * Opening "laboratory" starts the plan from LaboratoryLead::Plan, whose squad functions and lead
 * all hold the same Trial. Prepare hands that Trial to the bench before the match starts. A card
 * or level changed on the bench therefore counts the next time LineUp is asked for a squad.
 */
#include "laboratory/Laboratory.h"

#include <algorithm>

#include "cards/CardProgression.h"
#include "cards/CardSquadSource.h"
#include "laboratory/LaboratoryBench.h"
#include "laboratory/LaboratoryPicker.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "ui/Window.h"

namespace Vorlane {

using namespace Match::Runtime;
using Match::LineupSlot;
using Match::PionRatings;
using Match::PowerId;

std::vector<const PlayerCard*> Trial::Cards() {
    auto cards = CollectionCatalog::Players();
    // A stable sort keeps the catalogue's order among cards with the same short name.
    std::ranges::stable_sort(cards, {}, [](const PlayerCard* card) { return card->ShortName(); });
    return cards;
}

// Blue gets the named card, or the first by name if the catalogue lacks it. Red gets the first
// other card with a power; without one it falls back to the first card, so in a catalogue of one
// card both sides test the same.
Trial Trial::First() {
    const auto cards = Cards();
    if (cards.empty()) return {};
    const PlayerCard* yinde = CollectionCatalog::FindPlayer("player_yinde");
    const PlayerCard* blue = yinde ? yinde : cards[0];
    const auto other = [blue](const PlayerCard* card) { return card != blue && card->power != PowerId::None; };
    const auto red = std::ranges::find_if(cards, other);
    return {.tested = {blue, red == cards.end() ? cards[0] : *red}};
}

/// The tested card takes the first position of its role; the other players have no power.
Match::MatchLineup Trial::LineUp(int slot, std::span<const Match::PionSlotRequest> pions) const {
    const auto cards = Cards();
    const PlayerCard* unplaced = tested[size_t(slot)];
    Match::MatchLineup lineup;
    for (const auto& [pionId, role] : pions) {
        // The search starts anew for each pion, so several pions of one role get the same plain
        // card.
        const auto plain = std::ranges::find_if(cards, [role = role](const PlayerCard* card) {
            return card->role == role && card->power == PowerId::None && !card->draft;
        });
        const PlayerCard* card = plain == cards.end() ? nullptr : *plain;
        // The exchange empties the pointer, so the tested card is placed once: of two pions with
        // its role, the first gets it and the second a plain card. If no pion has its role, it
        // stays out of the line-up.
        if (unplaced && unplaced->role == role) card = std::exchange(unplaced, nullptr);
        if (card)
            lineup.players.push_back(
                CardSquadSource::SlotFor(pionId, *card, level, CardProgression::RatingsAtLevel({}, *card, level)));
        else
            lineup.players.push_back({.pionId = pionId,
                                      .playerId = lineup.Count() + 1,
                                      .displayName = "Partenaire",
                                      .role = role,
                                      .level = level,
                                      .ratings = {50, 50, 50, 50, 50}});
    }
    return lineup;
}

MatchPlan LaboratoryLead::Plan() {
    const auto trial = std::make_shared<Trial>(Trial::First());
    // The turn limit and turn duration are so high that in practice neither cuts a test short.
    MatchPlan plan{.opponent = Match::OpponentKind::LocalHotSeat,
                   .rules = {.endCondition = Match::MatchEndCondition::TurnCount,
                             .maxTurns = 100000,
                             .turnDuration = 3600,
                             .countdownDuration = 0},
                   .mode = "laboratory",
                   .lead = std::make_shared<LaboratoryLead>(trial),
                   .displays = Displays::None};
    for (int slot : {0, 1})
        plan.sides[size_t(slot)] = {.teamId = slot + 1,
                                    .club = slot == 0 ? "LABO BLEU" : "LABO ROUGE",
                                    .squad = [trial, slot](auto pions) { return trial->LineUp(slot, pions); },
                                    .formation = Match::Formation::Default()};
    return plan;
}

Task<> LaboratoryLead::Prepare(MatchRunner& match) {
    // The bench reads its trial without a null check once it starts, so the trial is set right
    // after the bench is added.
    match.Object().Add<LaboratoryBench>().trial = trial;
    match.StartMatch();
    co_return;
}

namespace {

/// Has no content: opening it starts the laboratory match, then it closes.
class LaboratoryStart : public Window {
    Frame GetFrame() const override { return {.form = Form::Screen, .veil = 0, .cross = false}; }
    void Build(Rect&) override {
        // Both conditions are needed to leave a running laboratory alone; with another mode or
        // without a bench, a new match is started.
        if (Matches::Plan().mode != "laboratory" || !Scenes::FindFirst<LaboratoryBench>())
            Matches::Start(LaboratoryLead::Plan());
    }
    void OnFrame() override { Close(); }
};

}  // namespace

void RegisterLaboratory() {
    Windows::Register<LaboratoryStart>("laboratory");
    Windows::Register<LaboratoryPicker>(LaboratoryPicker::WindowName);
}

}  // namespace Vorlane
