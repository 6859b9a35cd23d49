#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// The home's first page: the ways to play, the player's rank and the cup of the moment above them, gifts and wheel
/// beside them. It makes room for every window that stands between header and tabs.
class PlayPage : public Component {
private:
    void OnCreated() override;
    void OnFrame() override;
    void OnRectChanged() override { Arrange(); }
    void Build();
    void BuildStrip();
    void BuildModes(float top);
    Button& AddGift(const char* window, const char* picture, float down);
    void Arrange();
    void ArrangeGoal(bool beside);
    void ShowRank();
    void ShowTournament();
    void FollowTournament();
    void ShowNews();
    void FollowWindows();

    Ref<CanvasGroup> group;
    bool wanted = true;  // no window stands in its place
    Ref<Rect> left, middle, right;
    Ref<Label> rank, rankCaption, goal, cup;
    Ref<Image> division;
    Ref<Button> daily, wheel;
    float nextClock = 0, nextQuestion = 0;  // of the tournament, in real time
};

}  // namespace Vorlane
