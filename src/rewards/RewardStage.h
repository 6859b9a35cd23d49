#pragma once
#include <functional>
#include <vector>

#include "engine/Routine.h"
#include "rewards/RewardPart.h"

namespace Vorlane {

class Plate;

/// The parts of a reward as the treasures that they are: cards as cards, money as heaps that rise above their plates,
/// all else on a round base in the colour of its rarity, the most precious larger.
class RewardStage : public Component {
public:
    /// All of it at rest. With `isNew`, cards that the player hasn't yet say so.
    void Show(const Reward& reward, bool isNew);
    /// One after the other, from nothing. `sound` is heard at each.
    Routine Come(std::function<void(size_t)> sound);
    Routine Leave();
    /// Where the most precious of few stands, from the middle.
    Vec2 Heart() const { return heart; }

private:
    enum class Kind { Card, Money, Thing };
    struct Piece {
        RewardPart part;
        Kind kind = Kind::Thing;
        Vec2 size{0};  // as it is drawn
        Ref<Rect> root;
        Ref<Rect> heap;  // of money
        Ref<Label> number;
        Ref<Rect> face, back;  // of a card
    };

    void Arrange();
    void ArrangeRows();
    void ArrangeRow(std::vector<Piece*> row, Vec2 middle, Vec2 room);
    void ArrangeTriangle();
    std::vector<std::vector<Piece*>> InRows(size_t rows);
    /// At their full size, with the gaps between them.
    static Vec2 SizeOf(const std::vector<Piece*>& row);
    std::vector<Piece*> PiecesOf(std::initializer_list<Kind> kinds);
    void Put(Piece& piece, Vec2 middle, float scale);
    void BuildCard(Piece& piece);
    void BuildMoney(Piece& piece);
    void BuildThing(Piece& piece);
    Routine Reveal(size_t index);

    std::vector<Piece> pieces;
    std::vector<Routine> coming;
    Vec2 heart{0};
    bool isNew = false;
};

}  // namespace Vorlane
