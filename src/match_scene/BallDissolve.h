#pragma once
#include <vector>

#include "engine/Renderers.h"
#include "engine/Routine.h"

namespace Vorlane::Match::Runtime {

class BallView;

/// Carries a ball that nobody can reach to another place: it bursts into splinters, which gather there again.
/// Lives on its host for one dissolve; if the host goes first, the ball is put in place at once.
class BallDissolve : public Component {
public:
    /// The next shot waits for it.
    static bool InProgress();
    /// Lands on the nearest free spot to `destination`. At once when another dissolve is under way.
    static void Play(Component& host, BallView& ball, Vec3 destination);
    /// Before the whole pitch is laid out anew: the ball is there at once, and stays where it is put then.
    static void Cancel();

private:
    struct Shard {
        Ref<SceneObject> object;
        Vec3 direction;
    };

    void OnDisabled() override;

    Routine Run();
    void Burst();
    void SpreadShards(Vec3 centre, float distance, float size, Vec3 degreesPerSecond);
    void Reform();
    void Finish();

    Ref<BallView> ball;
    Ref<SceneObject> visual;
    std::vector<Ref<Renderer>> hidden;
    Vec3 origin{0}, destination{0};
    float radius = 0;
    Vec3 restScale{1};
    std::vector<Shard> shards;
    bool running = false;
};

}  // namespace Vorlane::Match::Runtime
