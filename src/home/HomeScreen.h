#pragma once
#include <string>

#include "engine/Task.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

/// Loads what the home screen shows, keeps it up to date, and opens windows from it. The windows don't depend on it.
class HomeScreen : public Component {
public:
    /// True once the initial data has loaded, failed or timed out.
    bool Ready() const { return loading.Done(); }
    /// Opens the window or scene of that name. If there is none, tells the player that it is coming soon.
    static void Open(const std::string& name);
    static bool CanOpen(const std::string& name);

private:
    void OnStarted() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnFocus(bool focused) override;
    Task<> Load();
    Task<> Refresh(double walletAge);
    Task<> RefreshUntilLoaded();
    Task<> KeepGiftsFresh();
    void HandleAvailability(bool available);
    Task<> loading;
    bool seen = false;  // the loading curtain has begun to open
};

}  // namespace Vorlane
