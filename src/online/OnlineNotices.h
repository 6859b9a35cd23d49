#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

class BallRail;
class OnlineDriver;

/// What an online match tells beside the game: for whom or what it waits, how long the other one may stay away, and
/// that the own line is lost. The driver says what holds; this finds the words and the place.
class OnlineNotices : public Component {
public:
    enum class Reason { None, Opponent, Saving };
    void Wait(Reason reason) { waiting = reason; }
    /// The line is lost, and so many seconds are left to bring it back; 0: it is back.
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
    float held = 0;  // seconds that the player's shot has waited for the server

    Ref<Rect> notice;
    Ref<Label> text;
    Ref<SceneObject> lineLost;
    Ref<Label> lineText;
    Ref<BallRail> rail;
};

}  // namespace Vorlane
