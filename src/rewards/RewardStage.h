#pragma once
#include <functional>
#include <vector>

#include "engine/Routine.h"
#include "rewards/RewardPart.h"

namespace Vorlane {

class Plate;

/// Displays a reward's parts: cards as cards, money as heaps on plates, other items on a round base in the colour of
/// their rarity. If there are just three such items, the most valuable is larger.
class RewardStage : public Component {
public:
    /// Shows everything without animation. With `isNew`, cards that the player doesn't own yet are marked as new.
    void Show(const Reward& reward, bool isNew);
    /// Animates the parts in, one after the other. `sound` is called for each.
    Routine RevealAll(std::function<void(size_t)> sound);
    Routine HideAll();
    /// Where the most valuable part is, relative to the centre.
    Vec2 BestPosition() const { return bestPosition; }

private:
    enum class Kind { Card, Money, Thing };  // Thing: any other item
    struct Tile {
        RewardPart part;
        Kind kind = Kind::Thing;
        Vec2 size{0};  // at full scale
        Ref<Rect> root;
        Ref<Rect> heap;  // only for money
        Ref<Label> number;
        Ref<Rect> face, back;  // only for cards
    };

    void Arrange();
    void ArrangeRows();
    void ArrangeRow(std::vector<Tile*> row, Vec2 middle, Vec2 room);
    void ArrangeTriangle(const std::vector<Tile*>& things, Vec2 room);
    std::vector<std::vector<Tile*>> SplitIntoRows(size_t rows);
    /// The row's size at full scale, gaps included.
    static Vec2 SizeOf(const std::vector<Tile*>& row);
    std::vector<Tile*> TilesOf(std::initializer_list<Kind> kinds);
    void AddTile(Tile& tile, Vec2 middle, float scale);
    void BuildCard(Tile& tile);
    void BuildMoney(Tile& tile);
    void BuildThing(Tile& tile);
    Routine Reveal(size_t index);

    std::vector<Tile> tiles;
    std::vector<Routine> reveals;
    Vec2 bestPosition{0};
    bool isNew = false;
};

}  // namespace Vorlane
