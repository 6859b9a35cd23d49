#pragma once
// Controls a match from outside the rules. Drills, the laboratory and the online driver each derive their own; the base
// class runs a match on this phone alone.
//
//     class LaboratoryLead : public MatchLead {
//         Task<> Prepare(MatchRunner& match) override {      // the pitch is built, the curtain still hides it
//             match.Object().Add<LaboratoryBench>();         // what lives as long as the pitch is a component of it
//             match.StartMatch();
//             co_return;                                     // now the curtain opens
//         }
//     };
//     plan.lead = std::make_shared<LaboratoryLead>(…);
//
// A lead lives as long as its plan, so it outlives the pitch: across a co_await, keep a Ref<MatchRunner>, never a
// reference. Every method is called on the main thread.

#include <optional>
#include <string>

#include "engine/Task.h"
#include "match/MatchOutcome.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// Where the player goes after a match: a scene, and optionally a window to offer there.
struct Destination {
    std::string scene = "Navigation";
    std::string window, about;  // e.g. the window "search": look for the next opponent
};

/// What the end screen offers beside the way to the menu.
struct NextMatch {
    std::string caption;              // empty: "REJOUER"
    std::optional<Destination> back;  // for example to search again; none: see Matches::Again
};

/// The end screen's return button, when it leads elsewhere than to the menu.
struct ReturnButton {
    std::string caption, picture;  // the label, and a picture's path (may be empty)
};

class MatchLead {
public:
    virtual ~MatchLead() = default;

    // ---- Loading

    /// Loads what the match needs, then calls `match.StartMatch()`. The curtain opens when the task is done; an
    /// exception counts as failed loading. Give every wait in it a timeout.
    virtual Task<> Prepare(MatchRunner& match);
    /// The real time at which another player began to wait for this phone, if any. Loading must finish within the next
    /// 30 seconds then, and the player isn't asked whether to go on without pictures.
    virtual std::optional<double> AwaitedSince() const { return {}; }
    /// The match can't be shown: `reason`, for the log, is "presentation_failed". The curtain is still closed. An
    /// override informs the other players, then calls Matches::Leave().
    virtual void LoadingFailed(const std::string& reason);

    // ---- Playing

    /// False holds back that side's shots and powers.
    virtual bool MayAct(int) const { return true; }
    /// Whether the match pauses under its menu and while the curtain opens. Online matches don't.
    virtual bool Pauses() const { return true; }
    /// Warning shown before the player gives up, for example about a penalty; empty: the default text.
    virtual std::string LeaveWarning() const { return {}; }
    /// The slot that loses when the match is given up now; on a shared phone, the side to play.
    static int ForfeitingSlot(const MatchRunner& match);
    /// The player has given up. By default this ends the match at once; override it if a server has to confirm first.
    virtual void Leave(MatchRunner& match);

    // ---- The end

    /// Right after the last turn, before the end screen.
    virtual void Ended(MatchRunner&, const MatchOutcome&) {}
    /// None: only the way to the menu is offered.
    virtual std::optional<NextMatch> Next() const { return NextMatch(); }
    /// An empty caption means "MENU"; with a caption, the return button is the golden one.
    virtual ReturnButton Return() const { return {}; }
    /// Shown once after the end screen, for example progress or a promotion. The next scene waits until the task is
    /// done.
    virtual Task<> ShowAfterEndScreen() { return FinishedTask(); }
};

}  // namespace Vorlane::Match::Runtime
