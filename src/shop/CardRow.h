#pragma once
#include <array>

#include "engine/Routine.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

/// The ten cards of a draw, in three layouts: a row of large cards that follows the one being turned, unless the player
/// scrolls away; all ten side by side (SpreadOut); and finally grouped around the two most valuable
/// (ArrangeAroundBest). TenCardsWindow decides when to turn them.
class CardRow : public Component {
public:
    static constexpr int Count = 10;
    struct Tile {
        Ref<Rect> root, card;  // `card` is the part that is animated
        Ref<Image> glow, rim;

        void Shine(Color tone) const;  // lights the card from behind
    };

    static CardRow& Add(Component& parent, Place place);

    const Tile& operator[](int index) const { return tiles[size_t(index)]; }
    Event<int> Touched;
    Event<> ScrolledAway;  // by the player, not by Follow()

    bool Following() const { return following; }
    void Recentre();
    Routine Follow(int index);
    /// Shows all ten without scrolling.
    Routine SpreadOut(float seconds);
    /// The final layout, at `place`: the cards fly to their positions, the two large ones last.
    Routine ArrangeAroundBest(std::array<int, Count> bestFirst, Place place, bool immediately);
    Vec2 MiddleOf(int index) const;  // the card's centre, relative to the centre of this row

private:
    void OnRectChanged() override { Arrange(); }
    void OnLateFrame() override;
    void Arrange();
    Place RowPlace(int index) const;
    Place GridPlace(int index) const;
    Place OverviewPlace(int rank) const;
    void ArrangeFlights();
    float ScrollFor(int index) const;
    void ScrollTo(float x);

    std::array<Tile, Count> tiles;
    Ref<ScrollView> scroll;
    Vec2 cardSize{0};
    float left = 0, stride = 0;  // of the row: where the first card begins, and the distance from card to card
    float spread = 0;            // 0: in a row, 1: all ten visible
    float scrolledTo = 0;        // any other position means that the player has scrolled
    struct Flight {
        int rank = 0;
        Place from;
    };
    std::array<Flight, Count> flights;
    float flightTime = -1;  // seconds since ArrangeAroundBest() began; below 0: not yet
    int active = 0;
    bool following = true;
};

}  // namespace Vorlane
