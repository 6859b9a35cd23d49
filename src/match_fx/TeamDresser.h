#pragma once
#include "engine/Component.h"
#include "ui/TeamVisuals.h"

namespace Vorlane::Match::Runtime {

class ArenaSetup;
class MatchRunner;

/// Gives the pieces their sides' colours and crests, and informs the displays. Belongs on the runner's object.
class TeamDresser : public Component {
public:
    Ref<ArenaSetup> arena;  // the runner's when missing

    /// Runs at the start; call it again when the teams have changed.
    void Dress();
    Event<const TeamVisual&, const TeamVisual&> Dressed;  // the looks of slot 0 and slot 1

private:
    void OnStarted() override;
};

}  // namespace Vorlane::Match::Runtime
