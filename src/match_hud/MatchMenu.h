#pragma once
// The match's menu: a button in the corner, or the Back key. It holds volumes, comfort switches and the way out, which
// costs the match. Playing alone, the game stands still meanwhile; online it goes on, and whoever leads the online
// match decides what giving up means.

#include "engine/Time.h"
#include "ui/Window.h"

namespace Vorlane {
class Switch;
}

namespace Vorlane::Match::Runtime {

class MatchRunner;

class MatchMenu : public Component {
public:
    static constexpr const char *WindowName = "match_menu", *ForfeitName = "match_forfeit";

    Ref<MatchRunner> runner;  // looked up when missing

    static MatchMenu& Ensure(MatchRunner& runner);

    void Open();
    bool IsOpen() const;
    /// Others hang small signs beside it.
    Rect* MenuButton() const { return button; }
    /// Gives the match up, once.
    void Forfeit();

private:
    void OnStarted() override;
    void OnFrame() override;
    void BuildButton();
    void MatchEnds();
    static void CloseWindows();

    Ref<Rect> button;
    TimeScale::Holder pause;
    bool quitting = false;
};

class MatchMenuWindow : public Window {
private:
    Frame Framed() const override;
    void Build(Rect& page) override;
    void OnDestroyed() override;
    void AddVolumes(Rect& page);
    void AddSwitches(Rect& page);
    void ShowSwitches();

    struct Comfort {
        const char* key;
        bool (*isOn)();
        Ref<Switch> control;
    };
    std::vector<Comfort> comforts;
};

/// Asks once more.
class ForfeitWindow : public Window {
private:
    Frame Framed() const override;
    void Build(Rect& page) override;
};

}  // namespace Vorlane::Match::Runtime
