#pragma once
#include <string>

#include "engine/Task.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

/// The home: header, tabs, and between them the ways to play. It only shows and leads on; whatever opens from here is a
/// window that knows nothing of it.
class HomeScreen : public Component {
public:
    /// What the screen shows at first is there, or won't come for now.
    bool Ready() const { return loading.Done(); }
    /// Opens the window of that name or goes to the scene, or says that it comes soon.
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
