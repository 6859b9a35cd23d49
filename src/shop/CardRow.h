#pragma once
#include <array>

#include "engine/Routine.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

/// The ten cards of one draw: first large, in a row that keeps to the one being turned unless the player scrolls it
/// away; for whoever is in a hurry all side by side; in the end around the two most precious. Who turns them, and when,
/// is the window's business.
class CardRow : public Component {
public:
    static constexpr int Count = 10;
    struct Tile {
        Ref<Rect> root, card;  // `card` is what turns and trembles
        Ref<Image> glow, rim;

        void Shine(Color tone) const;  // from behind the card
    };

    static CardRow& Add(Component& parent, Place place);

    const Tile& operator[](int index) const { return tiles[size_t(index)]; }
    Event<int> Touched;
    Event<> ScrolledAway;  // by the player's own finger

    bool Following() const { return following; }
    void Recentre();
    Routine Follow(int index);
    /// Room for all ten, without scrolling.
    Routine SpreadOut(float seconds);
    /// The last picture, over `place`: each card flies to where it belongs, the two large ones last.
    Routine ShowOff(std::array<int, Count> mostPreciousFirst, Place place, bool still);
    Vec2 MiddleOf(int index) const;  // of its card, from the middle of this

private:
    void OnRectChanged() override { Arrange(); }
    void OnLateFrame() override;
    void Arrange();
    Place InRow(int index) const;
    Place SideBySide(int index) const;
    Place OnStage(int rank) const;
    void ArrangeStage();
    float PlaceFor(int index) const;
    void MoveTo(float x);

    std::array<Tile, Count> tiles;
    Ref<ScrollView> scroll;
    Vec2 cardSize{0};
    float left = 0, stride = 0, spread = 0, placed = 0;
    struct Flight {
        int rank = 0;
        Place from;
    };
    std::array<Flight, Count> flights;
    float flown = -1;  // seconds since they took off; below 0: they haven't
    int active = 0;
    Routine recentring;
    bool following = true;
};

}  // namespace Vorlane
