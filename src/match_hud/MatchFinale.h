#pragma once
#include "engine/Audio.h"
#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// The last seconds of a timed match and the final possessions after them: a quickening heartbeat, and a banner that is
/// large at first and then stays small. In the last minute before a draw is decided, the banner says how.
class MatchFinale : public Component {
public:
    /// Online, the other phone's shot may still roll here when time runs out, though it was over before.
    void ShotEndedInTime() { lastShotTurn = -1; }
    /// Online, time may run out here before the other phone's last shot arrives.
    void ShotOutlastedTime(int turn) { lastShotTurn = turn; }

private:
    enum class Banner { None, Steady, Announcing, Possessions, LastPossession, DrawRule };

    void OnStarted() override;
    void OnFrame() override;

    void BuildBanner();
    bool Active() const;
    Banner Wanted() const;
    void Announce();
    void UpdateHeartbeat();
    void ShowBanner();
    void Write(Vec2 size, std::string words);
    void Hide();

    Ref<MatchRunner> runner;
    Ref<AudioSource> heartbeat;
    Ref<Rect> banner;
    Ref<Label> text;
    Banner shown = Banner::None;
    bool announced = false;
    int lastShotTurn = -1;       // whose shot rolled when time ran out: only the other side still has a possession
    double announcedUntil = 0;   // real seconds
    double possessionsFrom = 0;  // real seconds; until then, another notice announces them
};

}  // namespace Vorlane::Match::Runtime
