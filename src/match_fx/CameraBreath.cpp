#include "match_fx/CameraBreath.h"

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
    if (camera && runner)
        camera->closeness = SmoothDamp(camera->closeness, Wanted(), velocity, breathTime, Time::Delta());
}

float CameraBreath::Wanted() const {
    if (!UiExperiencePreferences::CameraShake()) return 1;
    switch (runner->State().phase) {
        case MatchPhase::Resolving: return shotCloseness;
        case MatchPhase::Goal: return goalCloseness;
        default: return 1;
    }
}

}  // namespace Vorlane::Match::Runtime
