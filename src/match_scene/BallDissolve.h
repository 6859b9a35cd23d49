#pragma once
#include <vector>

#include "engine/Renderers.h"
#include "engine/Routine.h"

namespace Vorlane::Match::Runtime {

class BallView;

/// Moves a ball that nobody can reach to another place: it bursts into shards, which form it again there. The component
/// lives for one dissolve; if its host is disabled first, the ball is put in place at once.
class BallDissolve : public Component {
public:
    /// While this is true, no shot starts.
    static bool InProgress();
    /// Moves the ball to `destination`, which must be free: a ball that forms again inside a piece would be shot away.
    /// There is no animation while another one is running.
    static void Play(Component& host, BallView& ball, Vec3 destination);
    /// Ends a running dissolve at once. Call it before placing everything anew, or the ball would still be moved later.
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
