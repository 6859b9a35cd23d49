/*
 * Builds an online match's plan from the server's start message, starts it, and answers the match
 * scene's questions until the end screen closes. Enter waits, then hands PlanOf's plan to
 * Matches::Start; the plan carries the lead, which keeps its own copy of the start message.
 * Prepare must run before the lead can do much: it creates the driver, and without one no side may
 * act, leaving does nothing and no result counts. What the player is told at the end combines the
 * start message with the driver's End, which stays empty until the server has ended the match.
 */
#include "online/OnlineLead.h"

#include <cstdlib>

#include "base/Failure.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "cards/Kingdoms.h"
#include "engine/TaskTools.h"
#include "engine/World.h"
#include "match_hud/MatchEndScreen.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/Matches.h"
#include "match_setup/MatchSetup.h"
#include "match_setup/PlayerSides.h"
#include "online/FriendOffer.h"
#include "online/LatencyBadge.h"
#include "online/OnlineDriver.h"
#include "online/OnlinePlay.h"
#include "online/OnlinePoster.h"
#include "player/AdventureService.h"
#include "player/AvatarService.h"
#include "player/RankedService.h"
#include "player/TournamentService.h"
#include "ui/RemotePicture.h"

namespace Vorlane {

using namespace Match::Runtime;

namespace {

constexpr float CancellingTakes = 3;  // seconds for the server to cancel the match itself

// Gives an empty Side if the start message has no player for this slot. The opponent's team and
// formation come straight from the message, while the local side is built by PlayerSides::Own.
Side SideOf(const OnlineStartMessage& start, int slot) {
    const OnlinePlayer* player = start.Player(slot);
    if (!player) return {};
    Side side{.teamId = player->team_id, .formation = Match::Formation::TryParse(player->formation)};
    if (slot == start.slot) {
        SquadTerms terms{.limits = CardLimits::Of(start.config.value_or(OnlineConfig{}))};
        // Against the computer in a tournament, the server's formation and card ids are used for
        // the player's own side. A missing squad leaves the list of cards empty.
        if (start.IsCpuTournament()) {
            terms.formation = side.formation;
            for (const OnlineCard& card : player->squad.value_or(std::vector<OnlineCard>{}))
                terms.squad.push_back(card.id);
        }
        // Replaces the whole Side, including the team and formation set above. What both sides
        // share, such as club, crest and cosmetics, must therefore be filled in after this.
        side = PlayerSides::Own(std::move(terms));
    }
    side.club = OnlinePoster::ClubOf(start, *player);
    side.player = OnlinePoster::NameOf(start, *player);
    side.crest = OnlinePoster::CrestOf(start, *player);
    side.worn = player->cosmetics.value_or(EquippedSet{});
    side.emotePacks = player->emote_packs.value_or(std::vector<std::string>{});
    return side;
}

std::string ModeOf(const OnlineStartMessage& start) {
    return start.IsFriendly()     ? "friendly"
           : start.IsTournament() ? "tournament"
           : start.IsAdventure()  ? "adventure"
                                  : "ranked";
}

// The adventure and tournament details are read without a check of their own, so each may only be
// touched after the matching test.
Destination BackFrom(const OnlineStartMessage& start) {
    if (start.IsFriendly()) return {.window = "friends"};
    if (start.IsAdventure())
        return {.window = "world_map", .about = Kingdoms::FileId(Kingdom(start.adventure->kingdom))};
    if (start.IsTournament()) return {.window = "tournaments", .about = start.tournament->id};
    return {.window = "ranked"};
}

/// The end screen's line: a campaign stage's result; or a forfeit, and a cup's round or the rating's change.
std::string RewardLine(const OnlineResult& result) {
    if (result.start.IsAdventure()) {
        const auto stage = result.end.progress.value_or(OnlineProgress()).adventure.value_or(AdventureResult());
        return stage.won ? Texts::Get("Adventure_Distinctions", "Distinctions : {0}/3", {stage.best_stars})
                         : Texts::Get("Adventure_TryAgain", "Étape à rejouer");
    }
    // The match started as one that counts, but the server's end marks it friendly. This must come
    // before the forfeit line, which would otherwise announce an ordinary win.
    if (result.end.friendly && !result.start.friendly)
        return result.start.IsTournament()
                   ? Texts::Get("Online_GivenUpEarlyLeague",
                                "Ton adversaire est parti dès le début : ce match ne compte pas, tu peux en jouer un "
                                "autre.")
                   : Texts::Get("Online_GivenUpEarly",
                                "Ton adversaire est parti dès le début : ces victoires ne comptent que quelques fois "
                                "par jour.");
    std::string line;
    // Slots are 0 and 1, so 1 - slot is the opponent. For a player in slot 0, forfeit_slot 1 reads
    // as a win and 0 as a loss.
    if (result.end.IsForfeit())
        line = result.end.forfeit_slot == 1 - result.start.slot
                   ? Texts::Get("Online_WonByForfeit", "Victoire par forfait")
                   : Texts::Get("Online_LostByForfeit", "Défaite par forfait");
    const OnlineRatingChange* change = result.Rating();
    const std::string separator = line.empty() ? "" : "  ·  ";
    if (result.start.IsCpuTournament())
        return line + separator + TournamentService::StageName(result.start.tournament->stage);
    // Only reached when the match was already friendly at the start: the test further up has
    // returned for the others.
    if (result.end.friendly) return line + separator + OnlinePoster::MetTooOften();
    if (!change) return line;
    // From 1200 to 1185 the difference is -15, shown as "−15 Elo"; the sign is written separately,
    // hence the abs. No change shows as "+0".
    const int difference = change->after - change->before;
    return line + separator +
           Texts::Get("Online_EloChange", "{0}{1} Elo · {2}",
                      {difference >= 0 ? "+" : "−", std::abs(difference), Division::Name(change->division)});
}

}  // namespace

MatchPlan OnlineLead::PlanOf(const OnlineStartMessage& start) {
    MatchPlan plan;
    for (int slot : {0, 1}) plan.sides[size_t(slot)] = SideOf(start, slot);
    plan.localSlot = start.slot;
    plan.opponent = start.AgainstComputer() ? Match::OpponentKind::Ai : Match::OpponentKind::Remote;
    plan.rules = RulesOf(start.config.value_or(OnlineConfig{}));
    plan.mode = ModeOf(start);
    plan.poster = OnlinePoster::Of(start);
    plan.back = BackFrom(start);
    const auto lead = std::make_shared<OnlineLead>(start);
    plan.lead = lead;
    // The end message can still make a match friendly, so Counts is asked again when the outcome
    // is known. The lambda holds a plain pointer: it may run only while the lead is alive, which
    // plan.lead ensures as long as it is kept.
    if (!start.IsFriendly() && !start.friendly && !start.IsAdventure())
        plan.saveResult = [lead = lead.get()](const Match::MatchOutcome& outcome) {
            if (lead->Counts()) SaveMatchResult(outcome);
        };
    return plan;
}

Task<> OnlineLead::Enter(float seconds) {
    // Copied before the wait, because LiveMatch may hold another match, or none, afterwards. There
    // must be a start message when this is called: value() throws without one.
    const OnlineStartMessage start = The<LiveMatch>().Start().value();
    const std::string match = The<LiveMatch>().Id();
    // The downloads run during the delay. A photo that failed or isn't there when the delay ends
    // is left out, so it never holds up the match.
    std::array<Task<std::shared_ptr<Sprite>>, 2> photos;
    for (int slot : {0, 1})
        if (const OnlinePlayer* player = start.Player(slot); player && !player->avatar_url.empty())
            photos[size_t(slot)] = RemotePictures::Get(AvatarService::PictureAddress(player->avatar_url));
    co_await Delay(seconds);
    // Comparing ids also catches a different match that has replaced this one during the wait.
    if (The<LiveMatch>().Id() != match) co_return;
    try {
        MatchPlan plan = PlanOf(start);
        if (The<OnlinePlay>().Resumed()) plan.poster.reset();  // load without the poster: it may be the player's turn
        for (int slot : {0, 1})
            if (photos[size_t(slot)].Succeeded() && photos[size_t(slot)].Result())
                plan.sides[size_t(slot)].photo = photos[size_t(slot)].Result();
        Matches::Start(std::move(plan));
    } catch (...) {
        ReportFailure("OnlineLead", std::current_exception());
        The<OnlinePlay>().ReportLoadingFailed(CancellingTakes);
    }
}

// ---- Loading

Task<> OnlineLead::Prepare(MatchRunner& match) {
    driver = match.Object().Add<OnlineDriver>();
    driver->AddSibling<LatencyBadge>();
    return driver->Prepare();
}

/// Also when the connection to the match is lost while it loads.
std::optional<double> OnlineLead::AwaitedSince() const {
    return The<LiveMatch>().StartedAt();
}

void OnlineLead::LoadingFailed(const std::string& reason) {
    // Only the first failure acts; later ones would report or leave a second time.
    if (std::exchange(failed, true)) return;
    LogWarning("[MatchLoading] Préparation interrompue : " + reason);
    if (!The<OnlinePlay>().InMatch()) return Matches::Leave();
    The<OnlinePlay>().ReportLoadingFailed(CancellingTakes);
}

// ---- Playing

bool OnlineLead::MayAct(int slot) const {
    return driver && driver->MayAct(slot);
}

std::string OnlineLead::LeaveWarning() const {
    if (start.IsFriendly())
        return Texts::Get("Online_QuitFriendly", "Ton ami gagnera par forfait. Ce match ne compte pas au classement.");
    if (start.IsAdventure())
        return Texts::Get("Adventure_Quit",
                          "Cette tentative sera perdue. Tu pourras rejouer l’étape gratuitement ; tes étapes terminées "
                          "restent sauvegardées.");
    // A match that is friendly from the start shares the cup's text, as the ranked one would
    // threaten a defeat in the ranking.
    if (start.IsTournament() || start.friendly) return Texts::Get("Online_QuitCup", "Tu perdras ce match par forfait.");
    return Texts::Get("Online_QuitRanked",
                      "Tu perdras ce match par forfait : il compte comme une défaite au classement.");
}

void OnlineLead::Leave(MatchRunner&) {
    // Doesn't close the match itself: the driver sends the forfeit and goes home after 6 seconds
    // if the match isn't finished by then.
    if (driver) driver->Forfeit();
}

// ---- The end

bool OnlineLead::Counts() const {
    return driver && driver->End() && !driver->End()->friendly;
}

void OnlineLead::Ended(MatchRunner&, const Match::MatchOutcome&) {
    // The end screen is searched for even while inactive, so its text can be set before it is
    // shown.
    if (auto* screen = Scenes::FindFirst<MatchEndScreen>(Include::Inactive); screen && driver && driver->End()) {
        screen->SetRewardText(RewardLine({start, *driver->End()}),
                              start.IsCpuTournament() ? OnlinePoster::TitleOf(start) : "");
        if (!start.IsFriendly() && start.Opponent(start.slot)) FriendOffer::Add(*screen, *start.Opponent(start.slot));
        const auto& progress = driver->End()->progress;
        if (start.IsAdventure() && progress && progress->HasAdventure())
            The<AdventureService>().Remember(*progress->adventure);
    }
    // Runs even when there is no end screen or no end message, so that OnlinePlay doesn't stay in
    // the finished match.
    The<OnlinePlay>().Leave();
}

std::optional<NextMatch> OnlineLead::Next() const {
    // Only the remaining mode, ranked, leads to a new search; an empty answer means no next match
    // is offered.
    if (start.IsFriendly() || start.IsTournament() || start.IsAdventure()) return {};
    return NextMatch{.caption = Texts::Get("End_NextMatch", "MATCH SUIVANT"), .back = Destination{.window = "search"}};
}

ReturnButton OnlineLead::Return() const {
    if (start.IsCpuTournament())
        return {.caption = Texts::Get("Cup_Continue", "VOIR MA COUPE"), .picture = "Tournaments/icon_cup"};
    if (start.IsAdventure()) return {.caption = Texts::Get("Adventure_Return", "CAMPAGNE")};
    return {};
}

Task<> OnlineLead::ShowAfterEndScreen() {
    // ShowAfterEndScreen is a replaceable hook that may be unset. A finished task is returned
    // then, so the caller can await the result in every case.
    if (!OnlinePlay::ShowAfterEndScreen || !driver || !driver->End()) return FinishedTask();
    return OnlinePlay::ShowAfterEndScreen({start, *driver->End()});
}

}  // namespace Vorlane
