#pragma once
#include "engine/Component.h"

namespace Vorlane::Match::Runtime {

class ArenaSetup;
class MatchHudView;
class MatchRunner;

/// Gives the pieces and the score display their sides' colours and crests. It stands beside the runner.
class TeamDresser : public Component {
public:
    Ref<ArenaSetup> arena;  // the runner's when missing
    Ref<MatchHudView> hud;  // looked up when missing

    /// Done at the start; again whenever the teams have changed.
    void Dress();

private:
    void OnStarted() override;
};

}  // namespace Vorlane::Match::Runtime
