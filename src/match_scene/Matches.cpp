/*
 * Keeps the plan of the current match and carries it across scene changes. Start stores the plan
 * through Expect, which marks it as expected, and loads the scene; there Enter uses up that mark,
 * Prepare starts the lead's work and Ended passes on the result. Leave clears the mark and loads
 * the scene to return to.
 */
#include "match_scene/Matches.h"

#include <utility>

#include "base/Texts.h"
#include "engine/World.h"
#include "match_scene/LoadingCurtain.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/SandboxCards.h"
#include "ui/Window.h"

namespace Vorlane::Match::Runtime {

namespace {

struct CurrentMatch {
    MatchPlan plan;
    bool expected = false;
    Task<> preparation;
    Destination returnedTo;  // its window may still wait to be opened at home

    // Puts in a lead if the plan has none, which is why Lead can dereference it unchecked.
    void Put(MatchPlan next) {
        plan = std::move(next);
        if (!plan.lead) plan.lead = std::make_shared<MatchLead>();
    }
};

CurrentMatch& Current() {
    return The<CurrentMatch>();
}

/// For a pitch scene that was opened directly.
MatchPlan PlainMatch() {
    MatchPlan plan;
    plan.sides[0] = {.teamId = 1, .club = "Domicile", .formation = Formation::Default()};
    plan.sides[1] = {.teamId = 2, .club = "Visiteur"};
    SandboxCards::Deal(plan);
    return plan;
}

/// Keeps the lead alive until Prepare is done, even if another match replaces its plan.
Task<> PrepareWith(MatchRunner& match, std::shared_ptr<MatchLead> lead) {
    co_await lead->Prepare(match);
}

}  // namespace

void Matches::Start(MatchPlan plan) {
    Expect(std::move(plan));
    LoadingCurtain::LoadScene(Plan().scene);
}

void Matches::Again() {
    if (const auto playAgain = Plan().playAgain) return playAgain();  // a copy, because this replaces the plan
    // Without this mark, Enter would replace the plan with a plain match.
    Current().expected = true;
    LoadingCurtain::LoadScene(Plan().scene);
}

void Matches::Leave() {
    // Passes a copy, so that `back` doesn't refer into a plan that may be replaced.
    Leave(Destination(Plan().back));
}

void Matches::Leave(const Destination& back) {
    if (!Scenes::Exists(back.scene)) return Again();  // play again rather than get stuck
    Forget();
    if (!back.window.empty() && Windows::Exists(back.window)) Windows::Offer(back.window, back.about);
    Current().returnedTo = back;
    LoadingCurtain::LoadScene(back.scene, Texts::Get("Loading_Home", "Retour au menu…"));
}

const MatchPlan& Matches::Plan() {
    // A missing lead shows that no plan has been put yet, since Put always sets one.
    if (!Current().plan.lead) Current().Put(PlainMatch());
    return Current().plan;
}

MatchLead& Matches::Lead() {
    return *Plan().lead;
}

TeamVisual Matches::LookOf(int slot, const MatchContext& context) {
    TeamVisual look = TeamVisuals::Resolve(slot, context.GetTeamId(slot), context.GetDisplayLabel(slot));
    if (const auto& crest = Plan().sides[size_t(slot)].crest) look.crest = crest;
    return look;
}

// ---- For pitch and curtain

void Matches::Expect(MatchPlan plan) {
    // Must be read before the new match takes over: a window offered by Leave could otherwise
    // still open for the match before.
    const Destination& earlier = Current().returnedTo;
    Windows::Withdraw(earlier.window, earlier.about);  // another match has begun instead
    Current().Put(std::move(plan));
    Current().expected = true;
}

bool Matches::Expected() {
    return Current().expected;
}

void Matches::Forget() {
    Current().expected = false;
    TakeDownPoster();
}

void Matches::TakeDownPoster() {
    Current().plan.poster.reset();
}

const MatchPlan& Matches::Enter() {
    // Reading the mark also clears it, so one Expect serves one Enter. An unexpected scene gets a
    // plain match under its own name, which lets Again load it once more.
    if (!std::exchange(Current().expected, false)) {
        Current().Put(PlainMatch());
        Current().plan.scene = Scenes::Active().Name();
    }
    // Drops the task of the previous match, so that Preparation doesn't report it for this one.
    Current().preparation = {};
    return Plan();
}

void Matches::Prepare(MatchRunner& match) {
    Current().preparation = PrepareWith(match, Plan().lead);
}

const Task<>& Matches::Preparation() {
    return Current().preparation;
}

void Matches::Ended(MatchRunner& match, const MatchOutcome& outcome) {
    if (Plan().saveResult) Plan().saveResult(outcome);
    Lead().Ended(match, outcome);
}

}  // namespace Vorlane::Match::Runtime
