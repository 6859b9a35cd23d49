/*
 * Sets up a training drill on the match's pitch and marks what the player should watch. Prepare
 * has to come first, as the other methods use the runner, arena and ball that it stores: it trims
 * both sides, deals even cards, places everything and, for one drill, raises a shield. OnFrame
 * then keeps a single ring at the bank shot's target or around the shielded piece. TargetReached
 * measures the ball's path since its previous call.
 */
#include "match_hud/TrainingBoard.h"

#include <algorithm>

#include "engine/World.h"
#include "match/Passes.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/GoalTrigger.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/PionView.h"
#include "match_scene/looks/FeedbackMaterial.h"
#include "match_scene/looks/RingMesh.h"
#include "ui/MatchUi.h"

namespace Vorlane::Match::Runtime {

namespace {

constexpr float TargetRadius = 1.25f;
constexpr float RingHeight = 0.03f;  // above the grass

Vec3 PlaceOf(const Component& thing) {
    return thing.Object().Position();
}

// Keeps the piece's identity, role and card but evens out level and ratings, so a drill plays
// alike whatever the level of the player's cards.
LineupSlot PracticeCard(const PionView& piece) {
    return {.pionId = piece.pionId,
            .playerId = piece.PlayerId(),
            .displayName = piece.PlayerName(),
            .role = piece.role,
            .cardId = piece.CardId(),
            .level = 1,
            .ratings = {.power = 60, .glide = 60, .stability = 60, .control = 90, .strike = 60}};
}

}  // namespace

bool TrainingBoard::Prepare(MatchRunner& match, TrainingDrill practised, const std::string& shieldCard) {
    runner = match;
    arena = match.arena;
    ball = arena->Ball();
    drill = practised;
    home = KeepPieces(0, HomePieces);
    away = KeepPieces(1, AwayPieces);
    // Checked before the steps below, which index the teams directly, up to home[2]. Surplus
    // pieces are already benched when this fails.
    if (home.size() < HomePieces || away.size() < AwayPieces) return false;
    GiveCards(shieldCard);
    Arrange();
    if (drill == TrainingDrill::BypassShield) RaiseShield();
    // Follows the placing, so that no piece carries earlier motion into the drill.
    arena->StopAllPieces();
    Physics::SyncTransforms();
    // Taken after the ball is placed; otherwise the first path tested in TargetReached would start
    // from where the ball lay before the drill.
    lastBall = PlaceOf(*ball);
    return true;
}

/// Returns the side's keeper and its first field players; hides all others.
std::vector<Ref<PionView>> TrainingBoard::KeepPieces(int slot, size_t count) {
    std::vector<Ref<PionView>> team;
    for (PionView& piece : Living(arena->pions))
        if (piece.ownerSlot == slot) team.push_back(piece);
    // Puts the keeper at index 0 and leaves the field players in their order. The positions and
    // cards rely on these indices, and the loop below drops surplus pieces from the end, so the
    // keeper goes last.
    std::ranges::stable_partition(team, [](const PionView* piece) { return piece->role == PlayerRole::Gardien; });
    while (team.size() > count) {
        runner->Simulation().UnregisterPion(team.back()->pionId);
        arena->Bench(*team.back());
        team.pop_back();
    }
    return team;
}

// ---- Cards and shields

void TrainingBoard::GiveCards(const std::string& shieldCard) {
    for (const auto* team : {&home, &away})
        for (PionView* piece : *team) piece->ApplyLineup(PracticeCard(*piece));
    // Only this drill gives the first home field player a second card, which replaces the even one
    // and brings the shield power. Starting from PracticeCard keeps the pionId, so the card still
    // belongs to that piece.
    if (drill != TrainingDrill::Parry) return;
    LineupSlot card = PracticeCard(*home[1]);
    card.playerId = 0;
    card.displayName = "JENGI";
    card.role = PlayerRole::Defenseur;
    card.cardId = shieldCard;
    card.ratings = PionRatings::Default;
    card.power = PowerId::ForestSanctuary;
    home[1]->ApplyLineup(card);
}

/// Protects the opposing player with a shield that outlasts the attempt.
void TrainingBoard::RaiseShield() {
    constexpr int Forever = 999;
    PowerCommand command{.playerSlot = 1, .pionId = away[0]->pionId, .power = PowerId::ForestSanctuary};
    // Filled in before the command goes into the state, because ShieldedPiece reads the protected
    // piece from there.
    command.affected = {OpposingPlayer().pionId};
    runner->Simulation().State().sanctuaries[1] = {1, Forever, true, command};
    runner->Powers().RefreshStoneField();
}

bool TrainingBoard::ShieldStands() const {
    return runner->State().HasSanctuaryShield(OpposingPlayer().pionId);
}

// ---- Positions

TrainingBoard::Spots TrainingBoard::StartPositions(TrainingDrill drill) {
    // Spots are fractions of half the pitch, with the keeper first on each side. The cases below
    // change only what differs from this layout.
    Spots spots{.home = {{-0.87f, -0.65f}, {-0.42f, -0.25f}, {-0.06f, 0.25f}},
                .away = {{0.9f, -0.65f}, {0.65f, -0.65f}},
                .ball = {-0.35f, -0.15f}};
    switch (drill) {
        case TrainingDrill::PassAndScore: break;
        case TrainingDrill::BankShot:
            spots.home[1] = {0.61f, 0.55f};  // a shot straight at the ball bounces off the border into the goal
            spots.ball = {0.65f, 0.7f};
            break;
        case TrainingDrill::Intercept:
        case TrainingDrill::Parry:
            // The away field player at -0.1 and the ball at -0.24 share the middle line, so a shot
            // straight at the ball runs down the centre towards the home side. In the parry drill
            // the keeper at -0.75 stands on that line too.
            spots = {.home = {{-0.75f, 0}, {-0.57f, 0.42f}, {-0.65f, -0.63f}},
                     .away = {{0.9f, -0.65f}, {-0.1f, 0}},
                     .ball = {-0.24f, 0}};
            if (drill == TrainingDrill::Intercept) spots.home[0] = {-0.9f, -0.65f};  // leaves the goal open
            break;
        case TrainingDrill::BypassShield:
            spots.home[1] = {0.1f, 0.2f};
            spots.away[1] = {0.67f, 0};
            spots.ball = {0.23f, 0.2f};
            break;
    }
    return spots;
}

void TrainingBoard::Arrange() {
    const Spots spots = StartPositions(drill);
    // Turns a spot into a world position and keeps the thing's own height. With a half length of
    // 10, x = -0.35 becomes -3.5; the other coordinate is counted from the kickoff point.
    const auto at = [this](Vec2 spot, const Component& thing) {
        return Vec3(spot.x * arena->pitchHalfLength, PlaceOf(thing).y,
                    arena->BallKickoffPosition().z + spot.y * arena->pitchHalfWidth);
    };
    for (size_t i = 0; i < home.size(); ++i) home[i]->Place(at(spots.home[i], *home[i]));
    for (size_t i = 0; i < away.size(); ++i) away[i]->Place(at(spots.away[i], *away[i]));
    ball->Place(at(spots.ball, *ball));
    if (drill == TrainingDrill::PassAndScore) {
        const Vec3 mate = Normalize(PlaceOf(*home[2]) - PlaceOf(*home[1]));
        // Puts the ball on the line from the passer to its mate, so a straight shot at it also
        // points at the mate. The extra 0.1 keeps the two from touching: radii of 0.5 and 0.2 give
        // a distance of 0.8. This overrides the spot set above.
        const Vec3 before = PlaceOf(*home[1]) + mate * (home[1]->VisualRadius() + ball->Radius() + 0.1f);
        ball->Place({before.x, PlaceOf(*ball).y, before.z});
    }
    const auto goal = std::ranges::find_if(arena->goals, [](GoalTrigger* g) { return g && g->scoringSlot == 0; });
    // Lies 2.9 back from the goal's centre along the pitch and 2.1 to one side. If no goal counts
    // for slot 0, the target keeps its former value.
    if (goal != arena->goals.end()) target = (*goal)->volume->WorldBounds().centre + Vec3(-2.9f, 0, 2.1f);
}

// ---- The ring on the ground

bool TrainingBoard::TargetReached() {
    // Updated in every drill, before the early return, so the stored place is that of the latest
    // call.
    const Vec3 from = std::exchange(lastBall, PlaceOf(*ball));
    if (drill != TrainingDrill::BankShot) return false;
    float fraction;
    // The first test finds a ball that lies in the ring now, the second one that crossed it
    // between two calls. A ball that moves 4 in one frame could otherwise jump the 2.5 wide ring
    // unnoticed.
    return Length(Flat(lastBall - target)) <= TargetRadius ||
           PassReception::TryEnter(from.x, from.z, lastBall.x, lastBall.z, target.x, target.z, TargetRadius, fraction);
}

const PionView* TrainingBoard::ShieldedPiece() const {
    // Takes the first shield still standing, of either side, and its first protected piece. The
    // result is null when there is none, which hides the ring.
    for (const auto& sanctuary : runner->State().sanctuaries)
        if (sanctuary && sanctuary->remaining > 0 && sanctuary->shieldReady)
            return arena->FindPion(sanctuary->command.affected.front());
    return nullptr;
}

void TrainingBoard::OnFrame() {
    // Created in the first frame and then reused; later frames only move, scale and recolour it.
    if (!ring) {
        SceneObject& mark = Scenes::NewObject("Cible après rebond");
        ring = RingMesh::Attach(mark, FeedbackMaterial::Resolve(nullptr), 48, 1);
        ring->widthScale = 0.14f;
    }
    const PionView* shielded = ShieldedPiece();
    const bool aims = drill == TrainingDrill::BankShot;
    ring->Object().SetActive(aims || shielded);
    // Past this point a null shielded piece implies the bank shot, so the choices below read the
    // piece only when it exists.
    if (!aims && !shielded) return;
    const Vec3 centre = aims ? target : PlaceOf(*shielded);
    ring->Object().SetPosition({centre.x, RingHeight, centre.z});
    ring->Object().SetLocalScale(aims ? TargetRadius : 1.25f * shielded->VisualRadius());
    ring->startColor = ring->endColor = aims ? MatchUi::Gold : MatchUi::Selection;
}

}  // namespace Vorlane::Match::Runtime
