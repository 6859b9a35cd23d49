#pragma once
#include "match_scene/VersusStage.h"
#include "protocol/Tournaments.h"
#include "ui/Window.h"

namespace Vorlane {

/// The stage while somebody is looked for, or a friend's answer awaited. Opened by itself it searches: for anybody, or
/// for somebody in the tournament that it is about.
class SearchWindow : public Window {
public:
    static constexpr const char* Name = "search";
    static constexpr float RevealSeconds = 1.6f;  // long enough to see whom one meets

private:
    Frame Framed() const override;
    void Build(Rect& page) override;
    bool Back() override;
    void OnFrame() override;

    void Follow();
    void GoBack();
    void ShowWaiting();
    void Reveal();
    void BuildFoot(bool cancels);
    void BuildTip(float right);
    void ShowTip();
    std::string Title() const;
    std::string AwaitedFriend() const;  // whose answer is still to come; empty: nobody's
    const Tournament* Cup() const;

    Ref<Match::Runtime::VersusStage> stage;
    Ref<Rect> foot;
    Ref<Label> tip;
    Ref<Button> cancel;
    bool found = false;
    bool searchesByItself = false;  // straight after a match: there is no page below to come back to
    double openedAt = 0;
    float nextTip = 0;
    int shownTip = -1;
};

}  // namespace Vorlane
