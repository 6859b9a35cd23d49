#pragma once
#include "match_scene/MatchPlan.h"
#include "protocol/MatchStart.h"

namespace Vorlane {

class OnlineDriver;

/// Leads a match that the server decides: the pitch waits for its word, the menu doesn't stop it, and who leaves loses.
class OnlineLead : public Match::Runtime::MatchLead {
public:
    /// What both phones were told, as the match to load.
    static Match::Runtime::MatchPlan PlanOf(const OnlineStartMessage& start);

    /// Into the match that both phones were told of, after so many seconds: time to see whom one meets, and to fetch
    /// the photos. Ends early when the match is called off.
    static Task<> Enter(float seconds);

    explicit OnlineLead(OnlineStartMessage start) : start(std::move(start)) {}

    Task<> Prepare(Match::Runtime::MatchRunner& match) override;
    std::optional<float> AwaitedSince() const override;
    void LoadingFailed(const std::string& reason) override;
    bool MayAct(int slot) const override;
    bool Pauses() const override { return false; }
    std::string LeaveWarning() const override;
    void Leave(Match::Runtime::MatchRunner& match) override;
    void Ended(Match::Runtime::MatchRunner& match, const Match::MatchOutcome& outcome) override;
    std::optional<Match::Runtime::NextMatch> Next() const override;
    Match::Runtime::ReturnOffer Return() const override;
    Task<> Farewell() override;

private:
    OnlineStartMessage start;
    Ref<OnlineDriver> driver;
    bool failed = false;
};

}  // namespace Vorlane
