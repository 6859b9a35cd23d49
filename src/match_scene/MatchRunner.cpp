// How a match is set up and started: the arena, the line-ups, who plays each side, emotes and the frame rate.

#include "match_scene/MatchRunner.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "engine/Input.h"
#include "engine/Preferences.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match_scene/AiShotSource.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/LocalTouchShotSource.h"
#include "match_scene/MatchCompanions.h"
#include "match_scene/Matches.h"
#include "match_scene/PionView.h"
#include "match_scene/RemoteShotSource.h"
#include "match_scene/VorlPhysics.h"
#include "ui/ScreenWake.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

// The order matters. The plan's context and rules are copied into the simulation first, because
// the emote channel is built from those rules and ConfigureSources reads the local slot and the
// kind of opponent from that context.
void MatchRunner::OnCreated() {
    ScreenWake::Hold();
    HoldMatchFrameRate();
    VorlPhysics::Install();
    if (!arena) arena = Scenes::FindFirst<ArenaSetup>(Include::Inactive);

    const MatchPlan& plan = Matches::Enter();
    Context() = plan.Context();
    Config() = plan.rules;
    if (aiSource) aiSource->SetStrength(plan.computer);
    emotes = Emotes::EmoteChannel(Config().emotes);
    SubscribeToRules();
    BindArena();
    ConfigureSources();
    MatchCompanions::Created(*this);
}

void MatchRunner::SubscribeToRules() {
    // The simulation doesn't keep carried powers itself; it asks the power manager through this
    // function.
    simulation.carriedPower = [this](int pionId) { return powers.CarriedBy(pionId); };
    simulation.PhaseChanged.Add(this, &MatchRunner::PhaseChanges);
    simulation.TurnStarted.Add(this, &MatchRunner::TurnBegins);
    simulation.PassContinued.Add(this, &MatchRunner::PassContinues);
    simulation.ShotAccepted.Add(this, &MatchRunner::ShotBegins);
    simulation.PowerArmed.Add(this, [this](const PowerCommand& command) { powers.HandleArmed(command); });
    simulation.MatchEnded.Add(this, &MatchRunner::MatchEnds);
    simulation.GoalScored.Add(this, [this](int, int) { powers.ForgetPasses(); });
    simulation.FinalPossessionsStarted.Add(this, [this] {
        // A shot that still rolls was its side's last possession.
        ActionFeedback(State().phase == MatchPhase::Aiming
                           ? Texts::Get("Match_FinalPossessions", "DERNIÈRE POSSESSION POUR CHAQUE CAMP")
                           : Texts::Get("Match_LastPossession", "DERNIÈRE POSSESSION"));
    });
}

// Runs at creation and again at each start, after the team size is set, so a piece may be bound
// and registered more than once.
void MatchRunner::BindArena() {
    if (!arena) return;
    for (PionView& pion : Living(arena->pions)) {
        pion.Bind(this);
        simulation.RegisterPion(pion.pionId, pion.ownerSlot);
    }
    if (arena->Ball()) arena->Ball()->Bind(this);
}

void MatchRunner::OnStarted() {
    // Without autoStart, the match waits until StartMatch is called from elsewhere.
    if (autoStart) Matches::Prepare(*this);
}

// Losing focus hands the frame rate back; regaining it saves the rate found then and holds the
// match's own again.
void MatchRunner::OnFocus(bool focused) {
    ScreenWake::OnApplicationFocus(focused, true);
    if (focused)
        HoldMatchFrameRate();
    else
        ReleaseFrameRate();
}

void MatchRunner::OnDisabled() {
    shot.EndPowers();
}

void MatchRunner::OnDestroyed() {
    powers.CloseVisuals();
    ScreenWake::Release();
    ReleaseFrameRate();
    // Takes this runner's handler off the transport, which is shared and may live longer than the
    // runner.
    SetEmoteTransport(nullptr);
}

// Ids below 0 stand for "no piece", so an unknown shooter or toucher gives null instead of a
// search.
PionView* MatchRunner::Piece(int pionId) const {
    return arena && pionId >= 0 ? arena->FindPion(pionId) : nullptr;
}

// ---- The start of a match

void MatchRunner::StartMatch() {
    // Each step builds on the one before: the team size decides which pieces are on the pitch, the
    // formation decides their roles, and the line-ups are composed from both.
    ForgetLastMatch();
    MatchStarting();
    // Stays false while pieces are exchanged and moved, so a reader of PresentationReady doesn't
    // take a half-built pitch for a finished one.
    presentationReady = false;
    ApplyTeamSize();
    ApplyChosenFormations();
    ApplyLineups();
    if (Matches::Plan().displays != Displays::None) MatchCompanions::Started(*this);
    if (arena) {
        arena->Unfreeze();
        arena->ResetAll();
    }
    ResetTrappedBall();
    emotes.Reset();
    // Comes after the pieces, the trapped-ball count and the emotes are reset, so that handlers of
    // the simulation's events find the new match and not the old one.
    simulation.StartMatch();
    presentationReady = true;
}

/// A match may be started again in the middle of a shot: nothing of that shot may reach into the new match.
void MatchRunner::ForgetLastMatch() {
    shot.End();
    remote.Reset();
    powers.Reset();
    goalScorerId = -1;
}

void MatchRunner::ApplyTeamSize() {
    if (!arena) return;
    // Pieces that the arena takes off also leave the rules. A team size of 0 or less counts as 1,
    // so a side isn't left without a piece.
    for (PionView* benched : arena->SetTeamSize(std::max(Config().pionsPerSide, 1)))
        simulation.UnregisterPion(benched->pionId);
    // Needed when the team has grown since the last match: pieces that were unregistered then must
    // be known to the rules again.
    BindArena();
}

void MatchRunner::ApplyChosenFormations() {
    for (int slot : {0, 1}) {
        const auto& chosen = Matches::Plan().sides[size_t(slot)].formation;
        SetFormation(slot, chosen ? *chosen : Formation::Random());
    }
}

void MatchRunner::SetFormation(int slot, const Formation& wanted) {
    // Fitted once, so that the context and the arena work with the same formation, and one that
    // matches the team size.
    const Formation fitted = wanted.Fit(std::max(Config().pionsPerSide, 1));
    Context().SetFormation(slot, fitted);
    if (arena) arena->ApplyFormation(slot, fitted);
}

bool MatchRunner::ApplyFormation(int slot, const Formation& wanted) {
    // Phases are compared by their order: everything after Aiming refuses, and so does a turn
    // index of 2 or more.
    if (!arena || State().turnIndex > 1 || State().phase > MatchPhase::Aiming) return false;
    SetFormation(slot, wanted);
    arena->ResetTeam(slot);
    return true;
}

void MatchRunner::ApplyLineups() {
    if (arena)
        for (int slot : {0, 1}) ComposeLineup(slot);
    // Set, and announced below, even without an arena, so whoever waits for the line-ups isn't
    // left waiting.
    lineupsApplied = true;
    LineupsReady();
}

void MatchRunner::ComposeLineup(int slot) {
    const auto team = arena->OrderedTeam(slot);  // the keeper first
    if (team.empty()) return;
    WarnOnSquadSize(slot, int(team.size()));
    std::vector<PionSlotRequest> requests;
    for (PionView* pion : team) {
        // The number of requests so far is the place of this piece: 0 for the keeper, then 1, 2
        // and so on. The role must therefore be read before the push.
        pion->role = Context().GetFormation(slot).RoleAt(int(requests.size()));
        requests.push_back({pion->pionId, pion->role});
    }
    ReplaceLineup(slot, Matches::Plan().sides[size_t(slot)].LineUp(requests));
}

// A mismatch is only logged. With 4 pieces for a formation of 5, the line-up is still composed for
// those 4.
void MatchRunner::WarnOnSquadSize(int slot, int count) const {
    const Formation& wanted = Context().GetFormation(slot);
    if (count == wanted.TotalPlayers()) return;
    LogWarning(
        Format("[MatchRunner] Camp {0} : {1} pion(s) sur le terrain pour une formation en {2}, qui en demande "
               "{3} (1 gardien + {4} défenseur(s) + {5} attaquant(s)).",
               {slot, count, wanted.Label(), wanted.TotalPlayers(), wanted.defenders, wanted.attackers}));
}

void MatchRunner::ReplaceLineup(int slot, const MatchLineup& lineup) {
    // An empty line-up is ignored, so the side keeps the one it has. Below, a piece without an
    // entry likewise keeps what it shows.
    if (!arena || lineup.players.empty()) return;
    Context().SetLineup(slot, lineup);
    for (PionView* pion : arena->OrderedTeam(slot))
        if (const LineupSlot* entry = lineup.Find(pion->pionId)) pion->ApplyLineup(*entry);
}

void MatchRunner::ChangeEnds() {
    if (!arena) return;
    // Rules, powers and arena each have to change ends. GoalsSwapped comes last, so its listeners
    // see all three changed.
    simulation.ChangeEnds();
    powers.ChangeEnds();
    arena->SwapSides();
    ResetTrappedBall();
    GoalsSwapped();
}

// ---- Who plays each side

IShotSource* MatchRunner::SourceOf(int slot) const {
    // The owner is checked before the bare pointer is handed out, because the source goes away
    // together with its owner. An invalid slot also gives null.
    return MatchState::IsValidSlot(slot) && sources[slot].owner ? sources[slot].source : nullptr;
}

template <class Source>
void MatchRunner::SetSource(int slot, Source* source) {
    // A missing source leaves the slot's present entry as it is.
    if (!source) return;
    source->SetPlayerSlot(slot);
    // Here the source is itself the component, so it is its own owner.
    sources[slot] = {source, source};
}

void MatchRunner::ConfigureSources() {
    // Any local slot but 1 counts as 0, so the two slots are always 0 and 1 in some order.
    const int local = Context().localSlot == 1 ? 1 : 0, other = 1 - local;
    if (aiSource) aiSource->Bind(this, arena);
    switch (Context().opponentKind) {
        case OpponentKind::LocalHotSeat: SetSource(other, localSource.Get()); break;
        case OpponentKind::Remote: SetSource(other, remote.Source()); break;
        default: SetSource(other, aiSource.Get());
    }
    // Comes last on purpose: in a hot-seat match both sides share the local source, and the last
    // slot it is told must be the local one.
    SetSource(local, localSource.Get());
}

void MatchRunner::UsePracticeSource(IShotSource& source, Component& owner) {
    // The source must already be set to slot 1, otherwise nothing happens. A later
    // ConfigureSources may put the usual opponent back.
    if (source.PlayerSlot() == 1) sources[1] = {owner, &source};
}

bool MatchRunner::IsPlayedHere(int slot) const {
    return Context().IsPlayedHere(slot);
}

bool MatchRunner::MyTurnToAim() const {
    return State().phase == MatchPhase::Aiming && IsPlayedHere(State().activeSlot);
}

void MatchRunner::PreviewShot(PionView& pion, float power) {
    ShotPreview(&pion, power);
}
void MatchRunner::ClearShotPreview() {
    ShotPreview(nullptr, 0);
}

// ---- Emotes

void MatchRunner::SetEmoteTransport(std::shared_ptr<Emotes::IEmoteTransport> transport) {
    // Without this, emotes from the former transport would still arrive. Passing null just
    // detaches.
    if (emoteTransport) emoteTransport->Received.Remove(this);
    emoteTransport = std::move(transport);
    if (emoteTransport) emoteTransport->Received.Add(this, &MatchRunner::ReceiveEmote);
}

// In a hot-seat match two players share the phone, so the emote is taken to come from the side
// whose turn it is.
int MatchRunner::EmoteSenderSlot() const {
    return Context().opponentKind == OpponentKind::LocalHotSeat ? State().activeSlot : Context().localSlot;
}

bool MatchRunner::SendEmote(std::string_view emoteId) {
    const int sender = EmoteSenderSlot();
    // The channel is asked second, so a finished match doesn't touch it. Only an emote that it
    // accepts goes out; without a transport it stays on this phone and still counts as sent.
    if (State().phase == MatchPhase::Finished || !emotes.TrySend(sender, emoteId, Time::RealNow())) return false;
    if (emoteTransport) emoteTransport->Send({sender, std::string(emoteId)});
    return true;
}

void MatchRunner::ReceiveEmote(const Emotes::EmoteMessage& message) {
    // In a remote match, a message with the local slot is this phone's own emote coming back.
    // SendEmote has already given it to the channel, so it would count twice.
    const bool echo = Context().opponentKind == OpponentKind::Remote && message.slot == Context().localSlot;
    if (!echo) emotes.Receive(message, Time::RealNow());
}

// ---- Frame rate

void MatchRunner::HoldMatchFrameRate() {
    // A second call while the rate is held must do nothing, or the match's own rate would be saved
    // as the previous one and never be undone.
    if (frameRateHeld || !Device::Mobile()) return;
    previousFrameRate = Screen::TargetFrameRate();
    frameRateHeld = true;
    RefreshFrameRatePreference();
}

void MatchRunner::RefreshFrameRatePreference() {
    if (frameRateHeld) Screen::SetTargetFrameRate(UiExperiencePreferences::EnergySaving() ? 30 : 60);
}

void MatchRunner::ReleaseFrameRate() {
    // The exchange clears the flag and tells whether there was anything to restore, so losing
    // focus and then being destroyed restores the rate once.
    if (std::exchange(frameRateHeld, false)) Screen::SetTargetFrameRate(previousFrameRate);
}

}  // namespace Vorlane::Match::Runtime
