#pragma once
// Observes the pitch during a shot. Ball, pieces and goals report here. The watch remembers who touched the ball last,
// tells the ball whether a team-mate receives it or a power stops it, and collects passes, interceptions, saves, fouls
// and used-up walls and shields for the rules and the other phone. Displays listen to its events.
//
// Passes, saves and fouls only count during this phone's own shots; the other phone reports those of its shots.

#include <vector>

#include "base/Event.h"
#include "engine/Component.h"
#include "match/Passes.h"
#include "match/PowerId.h"
#include "match/ShotCommand.h"
#include "match/TurnFrame.h"
#include "match/TurnResult.h"
#include "match_scene/FernVeil.h"
#include "match_scene/MatchImpact.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;
class PlantPowerEffect;

/// What happens to the ball next.
struct BallOutcome {
    enum Kind { RollsOn, Received, Stopped } kind = RollsOn;  // received by a team-mate; stopped by a power
    Vec3 place{0};                                            // where it is held
    const PionView* receiver = nullptr;
};

/// A power that was overcome, or that stopped the ball.
struct PowerCounter {
    PowerId power = PowerId::None;
    std::string message;  // translated
    Vec3 point{0};
};

class ShotWatch {
public:
    explicit ShotWatch(MatchRunner& match) : match(match) {}

    // --- the ball ---
    /// The ball calls it in every physics step, before it moves from `from` to `to`.
    BallOutcome BallRolls(Vec3 from, Vec3 to);
    /// Call it once for each contact. `velocity` is the ball's, relative to the piece. With `rollsOver` (a rock
    /// sphere), the contact doesn't count as a touch.
    BallOutcome BallMeets(PionView& pion, Vec3 velocity, bool rollsOver);
    /// The factor that a power gives the ball's speed. Only the shooter's first touch gets it; later it is 1.
    float TakeBoost(const PionView& pion);
    void BallWasPlaced() { lastToucher = -1; }
    /// -1 between two shots.
    int Shooter() const { return shot.pion; }

    // --- pieces, goals, powers ---
    void ReportFoul(int offendingSlot);
    void ReportGoal(int scoringSlot);
    void ReportImpact(const MatchImpact& impact) { Impacted(impact); }
    /// For the other phone. `strength` runs from 0 to 1.
    void RecordImpact(int pieceId, Vec3 point, Vec3 normal, float strength, bool involvesBall, bool involvesScenery);
    void ReportSphereBroken(Vec3 point);

    bool RattanLive() const { return shot.rattanLive; }
    bool VeilIsUp() const { return veil.Caster(); }

    Event<const MatchImpact&> Impacted;
    Event<Vec3> BallRebounded;
    Event<const PowerCounter&> PowerCountered;
    Event<int, Vec3> SanctuaryBurst;  // the side whose sanctuary stopped the ball, and where

    // --- for the runner and its helpers ---
    void Begin(const ShotCommand& command);
    void Advance(float seconds) { shot.elapsed += seconds; }
    float Elapsed() const { return shot.elapsed; }
    void WriteTo(TurnResult& result) const;  // all but the poses
    void End();
    /// Ends the powers that last for one shot only.
    void EndPowers();
    int FoulSlot() const { return shot.foulSlot; }
    PionView* VeiledPion() const { return veil.Caster(); }
    void WriteTo(TurnFrame& frame);  // all but time, poses and impacts; tells only once that a rock sphere broke
    /// A piece has touched the ball on the other phone: that may end the veil or the rattan weave.
    void ReplayTouch(const PionView& pion);
    /// Shows which walls and shields stopped the ball on the other phone; bit 0 is slot 0's. Those already triggered
    /// here aren't repeated.
    void ReplayCounters(int moabiMask, int sanctuaryMask);
    /// Whether a message about this piece's action was already shown in this shot.
    bool HasPresented(int pionId) const;
    void ShowParry(PowerId protection, Vec3 point);

private:
    /// Reset when the next shot begins.
    struct Shot {
        int pion = -1;
        bool touched = false;  // by the last toucher, in this shot
        bool finalRush = false;
        bool ignoresReception = false;  // can't become a pass
        std::vector<MatchAction> actions;
        std::vector<int> rewarded;   // pieces that have earned their action
        std::vector<int> presented;  // pieces with a message already shown
        PassReleaseGuard releaseGuard;
        int foulSlot = -1;
        float elapsed = 0;  // seconds

        float boost = 1;
        bool rattanLive = false;
        int rattanReceiver = -1;
        int moabiMask = 0, sanctuaryMask = 0;  // sides whose wall or shield stopped the ball

        void Begin(int shooter);  // -1 after a shot; keeps the lists' memory allocated
    };

    bool Watches() const;
    int LastContact() const { return shot.touched ? lastToucher : -1; }
    void Touch(const PionView& pion);
    void BlockNeighbours(const ShotCommand& command);

    // passes and defences
    PionView* PassReceiver(Vec3 from, Vec3 to, float ballRadius, Vec3& contact);
    bool IsReleased(const PionView& pion, Vec3 ball, float reach);
    bool Receives(PionView& receiver);
    bool Reward(int kind, int pionId, int fromPionId);
    bool Present(int pionId);
    void NoteContact(PionView& pion, Vec3 velocity);
    void NoteDefence(PionView& defender, const PionView* previous, Vec3 velocity);

    // powers that stop the ball (ShotWatchPowers.cpp)
    bool AttackUnderWay() const;
    bool MoabiStops(Vec3 from, Vec3 to, Vec3& point);
    void ShowMoabi(Vec3 point, int caster);
    PowerId Protection(const PionView& pion) const;
    PionView* Parrier(Vec3 from, Vec3 to, float ballRadius, Vec3& point);
    bool Parries(PionView& pion, Vec3 point);
    void ReplayMoabi(int mask);
    void ReplaySanctuaryBreaks(int mask);

    MatchRunner& match;
    Shot shot;
    int lastToucher = -1;  // id of the last piece that touched the ball since it was placed, or -1
    FernVeil veil;
    Ref<PlantPowerEffect> moabiRoots;
};

}  // namespace Vorlane::Match::Runtime
