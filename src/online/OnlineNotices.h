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
    /// Shows that the connection is lost, with the seconds left to reconnect; 0 hides it.
    void CountDown(float seconds);
    void SayConnectionLost();

private:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;
    std::string Line() const;
    void Show(const std::string& line);
    void BuildLineLost();
    void ShowCountDown();

    Ref<OnlineDriver> driver;
    Reason waiting = Reason::None;
    double lineUntil = 0;  // real time
    float grace = 1;
    float held = 0;  // seconds that the player's action has waited for the server

    Ref<Rect> notice;
    Ref<Label> text;
    Ref<SceneObject> lineLost;
    Ref<Label> lineText;
    Ref<BallRail> rail;
};

}  // namespace Vorlane
