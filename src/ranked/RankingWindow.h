#pragma once
#include "player/RankedService.h"
#include "ui/List.h"
#include "ui/Window.h"

namespace Vorlane {

/// "ranking": the leaderboard of all players or of friends. The first three are on a podium, the others in a list, and
/// the player's own row is always visible.
class RankingWindow : public Window {
private:
    Frame GetFrame() const override { return {.form = Form::Page}; }
    void OnStarted() override;
    void OnFrame() override;
    void Build(Rect& page) override;
    void AddBoard(Rect& page, float left);
    void Choose(int board);
    Task<Reply<std::vector<RankedEntry>>> LoadBoard(int board);
    /// Shows the podium and returns the entries for the list: all but the podium's, or all of them when there are no
    /// others.
    std::vector<RankedEntry> ShowEntries(const std::vector<RankedEntry>& entries, bool loaded);
    void FitBoard();

    void ShowPodium(const std::vector<RankedEntry>& entries);
    Rect& AddStep(int place, const RankedEntry* entry);
    Routine Rise(Ref<Rect> step, float delay, float high);
    void ShowOwn();

    int chosen = 0;  // 1: friends
    Ref<Rect> podium, board, own;
    Ref<List<RankedEntry>> list;
    std::vector<RankedEntry> shown;  // on the podium and in the list
    int firstListed = 0;             // index in `shown` of the list's first entry
    bool risen = false;
};

}  // namespace Vorlane
