#pragma once
#include <vector>

#include "engine/Component.h"

namespace Vorlane::Match::Runtime {

/// Animates the people in the stands: they sway, and jump after a goal. Neighbours belong to different groups, and each
/// group moves as one.
class Crowd : public Component {
public:
    static constexpr size_t Groups = 3;    // in each stand
    std::vector<Ref<SceneObject>> people;  // a stand's groups, then the next stand's

    void Jump() { cheering = CheerSeconds; }

private:
    static constexpr float CheerSeconds = 3.2f;
    void OnStarted() override;
    void OnFrame() override;
    Vec3 PositionOf(size_t group) const;

    float cheering = 0;  // seconds left
    float age = 0;
};

}  // namespace Vorlane::Match::Runtime
