#pragma once
// Whoever decides in a match beside the rules: a drill, the laboratory, the driver of an online match. Without one, the
// phone leads the match alone, as this class does where nothing is overridden.
//
//     class LaboratoryLead : public MatchLead {
//         Task<> Prepare(MatchRunner& match) override {      // everybody is there, the curtain is still down
//             match.Object().Add<LaboratoryBench>();         // what lives as long as the pitch is a component of it
//             match.StartMatch();
//             co_return;                                     // now the curtain opens
//         }
//     };
//     plan.lead = std::make_shared<LaboratoryLead>(…);
//
// A lead lives as long as its plan, thus longer than the pitch: keep a Ref<MatchRunner>, never a reference, across a
// wait. Everything is called on the main thread.

#include <optional>
#include <string>

#include "engine/Task.h"
#include "match/MatchOutcome.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// Where the player stands after a match: home, or a window that home opens as soon as it is calm.
struct WayBack {
    std::string scene = "Navigation";
    std::string window, about;  // "ranked", "search": on to the next opponent
};

/// What the end screen offers beside the way to the menu.
struct NextMatch {
    std::string caption;          // empty: "REJOUER"
    std::optional<WayBack> back;  // another search, say; none: the same plan is played again
};

/// How the end screen names the way back where it leads to more than the menu.
struct ReturnOffer {
    std::string caption, picture;  // a picture's path within the interface's, or none
};

class MatchLead {
public:
    virtual ~MatchLead() = default;

    // ---- Loading

    /// Calls `match.StartMatch()` once everything is known. The curtain opens when the task is done and reads its
    /// failure as a match that can't be shown. Don't wait in it without an end.
    virtual Task<> Prepare(MatchRunner& match);
    /// Another player waits for this phone since then (real time): loading gets 30 s from there, and the player isn't
    /// asked whether to go on without pictures.
    virtual std::optional<float> AwaitedSince() const { return {}; }
    /// Such a match can't be shown: "loading_timeout", "loading_failed" or "presentation_failed". The curtain is still
    /// up; the lead says so to the others and calls Matches::Leave().
    virtual void LoadingFailed(const std::string& reason);

    // ---- Playing

    /// False keeps that side's shots and powers waiting.
    virtual bool MayAct(int) const { return true; }
    /// Whether the match stands still under its menu and while the curtain opens. An online match goes on.
    virtual bool Pauses() const { return true; }
    /// What giving up costs, told before the player does; empty: the usual words.
    virtual std::string LeaveWarning() const { return {}; }
    /// Who loses when the match is given up now: at a shared phone, the side to play.
    static int GivingUp(const MatchRunner& match);
    /// The player has given up. By the rules of this phone, unless somebody else has to hear it first.
    virtual void Leave(MatchRunner& match);

    // ---- The end

    /// Right after the last turn, before the end screen.
    virtual void Ended(MatchRunner&, const MatchOutcome&) {}
    /// None: only the way to the menu is offered.
    virtual std::optional<NextMatch> Next() const { return NextMatch(); }
    /// Without a caption: "MENU". With one, the way back is the golden button.
    virtual ReturnOffer Return() const { return {}; }
    /// Shown once between the end screen and whatever comes next: progress, a promotion. The way on waits for it.
    virtual Task<> Farewell() { return FinishedTask(); }
};

}  // namespace Vorlane::Match::Runtime
