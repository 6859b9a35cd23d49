#pragma once
#include "protocol/MatchSearch.h"
#include "ui/Window.h"

namespace Vorlane {

/// "challenge", opened with a FriendInviteMessage as JSON: a friend's challenge to accept or decline. It closes when
/// the challenge expires. Closing it declines, unless the player has already accepted.
class ChallengeWindow : public Window {
private:
    Frame GetFrame() const override;
    void OnFrame() override;
    void Build(Rect& page) override;
    bool Back() override;
    void AddArena(Rect& page);
    void AddHalf(Rect& arena, bool own);

    Task<> Accept();
    void SetJoining(bool on);
    void Decline();
    bool IsOpen() const;
    Routine BumpDiscs();

    FriendInviteMessage challenge;
    Ref<Button> accept, decline, cross;
    Ref<Rect> discs[2], ball;
    bool joining = false;
    bool animated = false;  // the animation when the window opens has begun
    float ballAngle = 0;    // radians
};

}  // namespace Vorlane
