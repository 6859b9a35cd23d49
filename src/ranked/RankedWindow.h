#pragma once
#include "player/RankedService.h"
#include "ui/List.h"
#include "ui/Window.h"

namespace Vorlane {

class BallRail;

/// "ranked": the player's division, the search button and the top players. Opened with "search", it starts a search at
/// once.
class RankedWindow : public Window {
private:
    Frame GetFrame() const override { return {.form = Form::Page}; }
    void OnStarted() override;
    void OnFrame() override { RebuildOnResize(); }
    void Build(Rect& page) override;
    void AddCard(Rect& page, float boardWidth);
    void AddBoard(Rect& page, float width);
    void ShowRank();
    void ShowUnknown(float from);
    void ShowTall(const RankedProfile& mine);
    void ShowWide(const RankedProfile& mine);
    void AddEmblem(const std::string& division, Vec2 from, float size);
    void AddTexts(const RankedProfile& mine, Vec2 from);
    void AddRail(const RankedProfile& mine, Vec2 from, float width);
    void AddBadges(const RankedProfile& mine, Vec2 from);
    Routine Roll(Ref<BallRail> rail, float share);

    Ref<Rect> card, rank;
    Ref<List<RankedEntry>> board;
    Routine rolling;
    float rolledTo = 0;
};

}  // namespace Vorlane
