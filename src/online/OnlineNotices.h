#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

class BallRail;
class OnlineDriver;

/// Messages during an online match: waiting for the opponent or the server, the countdown for an absent opponent, and
/// the player's own lost connection. OnlineDriver sets the state; this class shows it.
class OnlineNotices : public Component {
public:
    enum class Reason { None, Opponent, Saving };
    void Wait(Reason reason) { waiting = reason; }
    /// Tells the player that the connection is lost, and how much time is left to reconnect.
    void ShowReconnecting(float seconds);
    void HideReconnecting();
    void ShowConnectionLost();

private:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;
    std::string Line() const;
    void Show(const std::string& line);
    void BuildReconnectNotice();
    void UpdateReconnecting();

    Ref<OnlineDriver> driver;
    Reason waiting = Reason::None;
    double reconnectUntil = 0;  // real time
    float grace = 1;
    float actionWaited = 0;  // seconds that the player's action has waited for the server

    Ref<Rect> notice;
    Ref<Label> text;
    Ref<SceneObject> reconnectNotice;
    Ref<Label> reconnectText;
    Ref<BallRail> rail;
};

}  // namespace Vorlane
