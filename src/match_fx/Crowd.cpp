#include "match_fx/Crowd.h"

#include <algorithm>
#include <cmath>

#include "engine/Time.h"
#include "engine/World.h"
#include "match_scene/MatchRunner.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

void Crowd::OnStarted() {
    Scenes::FindFirst<MatchRunner>()->Simulation().GoalScored.Add(this, [this](int, int) { Jump(); });
}

void Crowd::OnFrame() {
    if (UiExperiencePreferences::ReducedMotion()) return;
    age += Time::Delta();
    cheering = std::max(0.0f, cheering - Time::Delta());
    for (size_t i = 0; i < people.size(); ++i)
        if (people[i]) people[i]->SetPosition(PositionOf(i % Groups));
}

Vec3 Crowd::PositionOf(size_t group) const {
    const float offset = 1.7f * float(group);
    const float excited = Clamp01(cheering / 0.8f);  // the jumps get lower in the last 0.8 s
    const float sway = 0.025f * std::sin(1.3f * InSteps(age, 8) + offset);
    const float hop = 0.42f * excited * std::abs(std::sin((7 + 0.4f * float(group)) * age + offset));
    return {sway, hop * 0.5f, hop * 0.7f};  // towards the top of the picture, which is seen from above
}

}  // namespace Vorlane::Match::Runtime
