#pragma once
#include "match/MatchServices.h"
#include "ui/TeamVisuals.h"

namespace Vorlane {

/// Joins the match, which knows nobody, to the player: their profile, cards, cosmetics and club. It answers what a
/// match asks its service points, and writes a finished match into the profile when that counts.
class ProfileMatchBridge : public Match::IMatchContextProvider,
                           public Match::IMatchResultSink,
                           public ITeamVisualSource,
                           public IPlayerAvatarSource {
public:
    /// Whoever launches a match calls this right after MatchLaunchRequest::Set; again does no harm.
    static void Install();

    std::optional<Match::MatchContext> BuildContext() override;
    void OnMatchCompleted(const Match::MatchOutcome& outcome) override;
    std::optional<TeamVisual> TryGetTeamVisual(int teamId) override;
    std::shared_ptr<Sprite> TryGetAvatar(int slot, const Match::MatchContext& context) override;

private:
    static void ShowCards();

    bool countsForProfile = true;
    std::string avatarPath;  // which `avatar` came from
    std::shared_ptr<Sprite> avatar;
};

}  // namespace Vorlane
