#pragma once
// The ring of rocks around an imprisoned piece. Its rocks are solid: pieces and ball bounce off them, and the computer
// plays around them. It stays as long as the rules keep the prison, then sinks.

#include <array>

#include "engine/Physics.h"
#include "match/AiBoard.h"
#include "match/Powers.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

class RockPrisonEffect : public Component {
public:
    static constexpr int RockCount = 24;

    void Build(MatchRunner& owner, const PowerCommand& command);
    /// Opens the way at once; the rocks sink afterwards.
    void Close();
    void AddObstacles(AiBoard& board) const;

private:
    struct Rock {
        Ref<Collider> shape;
        Ref<SceneObject> visual, shard;
        Vec3 scale{1};  // of the visual, once it stands
        Vec3 shardOrigin{0};
    };

    void OnFrame() override;

    void AddRock(int index, float ringRadius);
    void DressRock(int index, Vec3 size);
    void CheckLifetime();
    void Rise();
    void ThrowShard(int index, float flown);
    void Sink();

    Ref<MatchRunner> runner;
    std::array<Rock, RockCount> rocks;
    float pionRadius = 0;
    float age = 0;
    float closingTime = 0;
    bool closed = false;
};

}  // namespace Vorlane::Match::Runtime
