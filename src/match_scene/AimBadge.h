#pragma once
#include <span>
#include <vector>

#include "engine/Renderers.h"
#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

/// The power of an aimed shot, on the match's canvas beside the piece.
class AimBadge {
public:
    struct Shot {
        float power = 0;
        bool cancelling = false;
        bool pass = false;  // soft enough for a team-mate to receive
    };

    /// `way`: from the finger through the piece to where the shot leads; the badge doesn't cover it.
    void Show(const Shot& shot, Vec3 piece, std::span<const Vec3> way, const Camera& camera);
    void Hide();
    void Release();

private:
    struct Words {
        int percent = -2;  // -1 while cancelling, -2 before the first text
        bool pass = false;
        bool operator==(const Words&) const = default;
    };

    void Build();
    void Place(Vec3 piece, std::span<const Vec3> way, const Camera& camera);
    Vec2 FindSpot(Vec2 piece, const Area& canvas);
    bool HidesWay(Vec2 place) const;
    void Write(const Shot& shot);

    Ref<Rect> box;
    Ref<Label> text;
    Words written;  // rebuilds the text only when it changes

    bool visible = false;
    size_t spot = 0;  // index of its place around the piece
    Vec2 place{0};
    std::vector<Vec2> seenWay;  // the piece and `way`, on the canvas
};

}  // namespace Vorlane::Match::Runtime
