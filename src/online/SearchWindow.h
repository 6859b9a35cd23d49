#pragma once
#include "match_scene/VersusStage.h"
#include "protocol/Tournaments.h"
#include "ui/Window.h"

namespace Vorlane {

/// "search": shown while searching for an opponent or waiting for a friend's answer. When it is opened without a search
/// under way, it starts one, in the tournament of `Subject` if given.
class SearchWindow : public Window {
public:
    static constexpr const char* Name = "search";
    static constexpr float OpponentSeconds = 1.6f;  // how long the found opponent is shown

private:
    Frame GetFrame() const override;
    void Build(Rect& page) override;
    bool Back() override;
    void OnFrame() override;

    void UpdateState();
    void GoBack();
    void ShowWaiting();
    void ShowOpponent();
    void BuildFoot(bool cancels);
    void BuildTip(float right);
    void ShowTip();
    std::string Title() const;
    std::string AwaitedFriend() const;  // the challenged friend who hasn't answered yet; empty if none
    const Tournament* Cup() const;

    Ref<Match::Runtime::VersusStage> stage;
    Ref<Rect> foot;
    Ref<Label> tip;
    Ref<Button> cancel;
    bool found = false;
    bool startedSearch = false;  // it started the search itself, so no page below it to return to
    double openedAt = 0;
    double nextTip = 0;
    int shownTip = -1;
};

}  // namespace Vorlane
