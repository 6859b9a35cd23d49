#pragma once
#include <array>

#include "engine/Component.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

/// Keeps the people in the stands alive: they sway while they watch, and jump when a goal falls. Neighbours belong to
/// different groups, each of which moves as one.
class Crowd : public Component {
public:
    static constexpr int Groups = 5;
    std::array<Ref<SceneObject>, Groups> groups;

    void Jump() { cheering = CheerSeconds; }

private:
    static constexpr float CheerSeconds = 3.2f;
    void OnStarted() override;
    void OnFrame() override;
    Vec3 Lifted(int group) const;

    Ref<MatchRunner> runner;
    float cheering = 0;  // seconds left
    float age = 0;
};

}  // namespace Vorlane::Match::Runtime
