#pragma once
// The walls of a stone field. They stand while the opponent of the field's owner plays, in other places each turn, and
// push aside any piece or ball where they rise. Both phones build the same walls, since everything follows from the
// command.

#include <optional>
#include <span>
#include <vector>

#include "engine/Physics.h"
#include "match/AiBoard.h"
#include "match/Powers.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

class StoneFieldEffect : public Component {
public:
    void Build(MatchRunner& owner);
    /// Raises, moves or removes the walls as the match stands now; nothing when they are right already.
    void Refresh();
    /// After a reconnect: repeats how earlier walls pushed things aside. `standing` is the prison that stood then.
    void Replay(const PowerCommand& command, int remaining, const std::optional<PowerCommand>& standing);
    /// Call it after Replay: builds the current walls, which push nothing.
    void Rebuild();
    void AddObstacles(AiBoard& board) const;
    void Close();

private:
    struct Shown {  // what the walls were built for
        int turn = -1, owner = -1, seed = 0, remaining = 0;
        bool operator==(const Shown&) const = default;
    };
    struct Block {
        Ref<SceneObject> visual;
        Vec3 scale;
    };

    void OnFrame() override;
    void OnDestroyed() override;

    Shown Wanted() const;
    /// Where walls rise: none inside a rock prison, whose prisoner must stay there.
    std::vector<AiPoint> Centres(const PowerCommand& command, int remaining) const;
    void Raise(const Shown& wanted);
    void MakeRoom(const PowerCommand& command, int remaining);
    template <class Thing>
    void PushOut(Thing* thing, int id, std::span<const AiPoint> centres, float diameter);
    void BuildWalls(const PowerCommand& command, int remaining);
    void Dress(SceneObject& wall, float diameter);
    void AddBlock(SceneObject& wall, int index, float diameter);
    void ClearWalls(bool animate);

    Ref<MatchRunner> runner;
    std::vector<Ref<BoxCollider>> walls;
    std::vector<Block> blocks;
    Shown shown;
    std::optional<PowerCommand> prison;  // the one that stood when the walls rose
    std::vector<PiecePose> pushed;       // what these walls pushed, with its place before
    float age = 0;
};

}  // namespace Vorlane::Match::Runtime
