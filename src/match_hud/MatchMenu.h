#pragma once
// The match's menu, opened by a button in the corner or the Back key: volumes, settings, and forfeiting the match.
// Offline, the match pauses while it is open, and it opens by itself when another window gets the focus; online the
// match goes on. The match's lead decides what forfeiting means.

#include "engine/Time.h"
#include "ui/OpeningTouch.h"
#include "ui/Window.h"

namespace Vorlane {
class Switch;
}

namespace Vorlane::Match::Runtime {

class MatchRunner;

class MatchMenu : public Component {
public:
    static constexpr const char *WindowName = "match_menu", *ForfeitName = "match_forfeit";

    Ref<MatchRunner> runner;

    static MatchMenu& Ensure(MatchRunner& runner);

    void Open();
    bool IsOpen() const;
    /// For other displays that place small signs beside the button.
    Rect* MenuButton() const { return button; }
    /// Forfeits the match; further calls do nothing.
    void Forfeit();

private:
    void OnStarted() override;
    void OnFrame() override;
    void BuildButton();
    void HandleEnd();
    static void CloseWindows();

    Ref<Rect> button;
    TimeScale::Holder pause;
    bool quitting = false;
};

class MatchMenuWindow : public Window {
private:
    Frame GetFrame() const override;
    void Build(Rect& page) override;
    void OnDestroyed() override;
    void AddSwitches(Rect& page);
    void ShowSwitches();

    struct Setting {
        const char* key;  // the preference
        bool (*isOn)();
        Ref<Switch> control;
    };
    std::vector<Setting> settings;
};

/// Asks the player to confirm the forfeit.
class ForfeitWindow : public Window {
private:
    Frame GetFrame() const override;
    void Build(Rect& page) override;

    const bool fromRight = TouchIsOnTheRight();
};

}  // namespace Vorlane::Match::Runtime
