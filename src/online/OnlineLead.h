#pragma once
#include "match_scene/MatchPlan.h"
#include "protocol/MatchStart.h"

namespace Vorlane {

class OnlineDriver;

/// The lead of online matches: only the server decides who may act, the menu doesn't pause the match, and leaving means
/// losing.
class OnlineLead : public Match::Runtime::MatchLead {
public:
    /// Turns the server's start message into the match to load.
    static Match::Runtime::MatchPlan PlanOf(const OnlineStartMessage& start);

    /// Loads the match after `seconds`, in which the opponent is shown and photos are downloaded. Does nothing if the
    /// match is cancelled meanwhile.
    static Task<> Enter(float seconds);

    explicit OnlineLead(OnlineStartMessage start) : start(std::move(start)) {}

    Task<> Prepare(Match::Runtime::MatchRunner& match) override;
    std::optional<double> AwaitedSince() const override;
    void LoadingFailed(const std::string& reason) override;
    bool MayAct(int slot) const override;
    bool Pauses() const override { return false; }
    std::string LeaveWarning() const override;
    void Leave(Match::Runtime::MatchRunner& match) override;
    void Ended(Match::Runtime::MatchRunner& match, const Match::MatchOutcome& outcome) override;
    std::optional<Match::Runtime::NextMatch> Next() const override;
    Match::Runtime::ReturnButton Return() const override;
    Task<> ShowAfterEndScreen() override;

private:
    /// Whether the server has counted the finished match.
    bool Counts() const;

    OnlineStartMessage start;
    Ref<OnlineDriver> driver;
    bool failed = false;
};

}  // namespace Vorlane
