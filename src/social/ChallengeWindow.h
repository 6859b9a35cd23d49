#pragma once
#include "protocol/MatchSearch.h"
#include "ui/Window.h"

namespace Vorlane {

/// "challenge", opened with a FriendInviteMessage as JSON: a friend's challenge to accept or decline. It closes when
/// the challenge expires. Closing it declines, unless the player has already accepted.
class ChallengeWindow : public Window {
private:
    Frame Framed() const override;
    void OnFrame() override;
    void Build(Rect& page) override;
    bool Back() override;
    void AddArena(Rect& page);
    void AddHalf(Rect& arena, bool own);

    Task<> Accept();
    void SetJoining(bool on);
    void Decline();
    bool StillOpen() const;
    Routine Bump();

    FriendInviteMessage challenge;
    Ref<Button> accept, decline, cross;
    Ref<Rect> discs[2], ball;
    bool joining = false, met = false;
    float turned = 0;
};

}  // namespace Vorlane
