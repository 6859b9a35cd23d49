#pragma once
// What happens on the pitch during a shot. Ball, pieces and goals report here; the watch knows who touched the ball
// last, tells the ball whether somebody receives or stops it, and notes what the rules and the other phone must hear:
// passes, interceptions, saves, fouls, spent walls and shields. Displays listen to its events.
//
// Between two shots it watches nothing, and the other phone's shots are told by that phone.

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

/// What becomes of a ball that meets somebody.
struct BallVerdict {
    enum Kind { RollsOn, Received, Stopped } kind = RollsOn;  // by a team-mate; by a power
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
    /// Asked in every physics step, before the ball goes this way.
    BallVerdict BallRolls(Vec3 from, Vec3 to);
    /// One contact, one verdict. `velocity` is the ball's, seen from the piece; one that rolls over pieces touches
    /// nobody.
    BallVerdict BallMeets(PionView& pion, Vec3 velocity, bool rollsOver);
    /// What a power multiplies the ball's speed by at this touch: it goes with the shooter's first one.
    float TakeBoost(const PionView& pion);
    void BallWasPlaced() { lastToucher = -1; }
    void ReportRebound(Vec3 point) { BallRebounded(point); }
    /// Who touched it last since it was placed, -1 for nobody.
    int LastToucher() const { return lastToucher; }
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
    Event<int, Vec3> SanctuaryBurst;  // that side's sanctuary parried there

    // --- the runner and its desks ---
    void Begin(const ShotCommand& command);
    void Advance(float seconds) { shot.elapsed += seconds; }
    float Elapsed() const { return shot.elapsed; }
    void Describe(TurnResult& result) const;
    void End();
    /// What rides on a shot ends with it.
    void EndPowers();
    int FoulSlot() const { return shot.foulSlot; }
    PionView* VeiledPion() const { return veil.Caster(); }
    /// A picture of the shot under way, without what hit what.
    TurnFrame Picture();
    /// What walls and shields did on the other phone, bit 0 for slot 0's. What this phone saw itself has fired already.
    void ReplayCounters(int moabiMask, int sanctuaryMask);
    /// Whether the player has read about this piece's action already.
    bool HasPresented(int pionId) const;
    void ShowParry(PowerId protection, Vec3 point);
    void ShowMoabi(Vec3 point, int caster);

private:
    /// Everything that is forgotten when the next shot begins.
    struct Shot {
        int pion = -1;
        bool touched = false;  // by the last toucher, in this shot
        bool finalRush = false;
        bool ignoresReception = false;  // can't become a pass
        std::vector<MatchAction> actions;
        std::vector<int> rewarded;   // pieces with an action already
        std::vector<int> presented;  // pieces whose action the player has read already
        PassReleaseGuard releaseGuard;
        int foulSlot = -1;
        float elapsed = 0;  // seconds

        float boost = 1;
        bool rattanLive = false;
        int rattanReceiver = -1;
        int moabiMask = 0, sanctuaryMask = 0;  // sides whose wall or shield stopped the ball

        void Begin(int shooter);  // -1 when a shot is over; the lists keep their memory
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
    PowerId Protection(const PionView& pion) const;
    PionView* Parrier(Vec3 from, Vec3 to, float ballRadius, Vec3& point);
    bool Parries(PionView& pion, Vec3 point);
    void ReplayMoabi(int mask);
    void ReplaySanctuaryBreaks(int mask);

    MatchRunner& match;
    Shot shot;
    int lastToucher = -1;
    FernVeil veil;
    Ref<PlantPowerEffect> moabiRoots;
};

}  // namespace Vorlane::Match::Runtime
