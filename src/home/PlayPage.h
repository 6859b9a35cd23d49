#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// The home's first page: the game modes, with the player's rank and the current tournament above them, and gifts and
/// the wheel beside them. It fades out while a window covers the space between header and tabs.
class PlayPage : public Component {
private:
    void OnCreated() override;
    void OnFrame() override;
    void OnRectChanged() override { Arrange(); }
    void Build();
    void BuildStatus();
    void BuildModes(float top);
    Button& AddGift(const char* window, const char* picture, float down);
    void Arrange();
    void ArrangeGoal(bool beside);
    void ShowRank();
    void ShowTournament();
    void UpdateTournament();
    void ShowBadges();
    void UpdateVisibility();

    Ref<CanvasGroup> group;
    bool visible = true;  // false while a window covers it
    Ref<Rect> left, middle, right;
    Ref<Label> rank, rankCaption, goal, cup;
    Ref<Image> division;
    Ref<Button> daily, wheel;
    double nextTimeUpdate = 0, nextRefresh = 0;  // of the tournament; real time
};

}  // namespace Vorlane
