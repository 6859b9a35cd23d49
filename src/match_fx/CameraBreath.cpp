#include "match_fx/CameraBreath.h"

#include <cmath>

#include "engine/Time.h"
#include "engine/World.h"
#include "match_scene/MatchRunner.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

void CameraBreath::OnStarted() {
    camera = Get<Camera>();
    runner = Scenes::FindFirst<MatchRunner>();
}

void CameraBreath::OnLateFrame() {
    if (!camera || !runner) return;
    const float wanted = Wanted();
    camera->closeness = SmoothDamp(camera->closeness, wanted, velocity, breathTime, Time::Delta());
    if (std::abs(camera->closeness - wanted) > 2e-4f) return;
    camera->closeness = wanted;  // the rest is less than a pixel, and an eye that stands still spares the whole picture
    velocity = 0;
}

float CameraBreath::Wanted() const {
    if (!UiExperiencePreferences::CameraShake()) return 1;
    return runner->State().phase == MatchPhase::Goal ? goalCloseness : 1;
}

}  // namespace Vorlane::Match::Runtime
