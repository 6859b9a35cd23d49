#pragma once
#include <string>

#include "engine/Task.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

/// The home: header, tabs, and between them the game modes. It only displays and navigates; the windows that it opens
/// don't depend on it.
class HomeScreen : public Component {
public:
    /// True once the initial data has loaded, failed or timed out.
    bool Ready() const { return loading.Done(); }
    /// Opens the window or scene of that name, or tells the player that it is coming soon.
    static void Go(const std::string& place);
    static bool Leads(const std::string& place);

private:
    void OnStarted() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnFocus(bool focused) override;
    Task<> Load();
    Task<> AskServer(double walletAge);
    Task<> AskUntilAnswered();
    Task<> FollowGifts();
    void HearOfServer(bool available);
    Task<> loading;
};

}  // namespace Vorlane
