#pragma once
// The gallery's pages, and the helpers that they share.

#include <functional>
#include <string>

#include "engine/Time.h"
#include "engine/World.h"
#include "engine/ui/Ui.h"

namespace Vorlane::GalleryLook {

inline constexpr Color Night = Color::Hex(0x0E2A24), Panel = Color::Hex(0x173D34), Line = Color::Hex(0x2B5A4D);
inline constexpr Color Cream = Color::Hex(0xF6F1E1), Muted = Color::Hex(0xA9C4B8), Gold = Color::Hex(0xF6C870);
inline constexpr Color Green = Color::Hex(0x38A169), Red = Color::Hex(0xD9503F), Blue = Color::Hex(0x2F6FD0);

inline constexpr Vec2 PageSize{1824, 840};

/// A titled frame on a page of four columns and two rows. Returns the area inside.
Rect& Card(Rect& page, const std::string& title, int column, int row, int columns = 1, int rows = 1);
/// A small label below a sample.
Label& Caption(Component& parent, const std::string& text, Place place);

/// Calls `move` in each frame with the real time, for animated samples.
class Mover : public Component {
public:
    explicit Mover(std::function<void(float)> move) : move(std::move(move)) {}

private:
    void OnFrame() override { move(Time::RealNow()); }
    std::function<void(float)> move;
};

void AddControls(Rect& page);
void AddTexts(Rect& page);
void AddImages(Rect& page);
void AddShapes(Rect& page);
/// Three pages with the widgets of the menu screens.
void AddWidgets(Rect& page);
void AddLists(Rect& page);
void AddPlayerCards(Rect& page);

/// Two 3D pages: the objects are on `stage`, their names on `page`.
void AddSolids(SceneObject& stage, Rect& page);
void AddEffects(SceneObject& stage, Rect& page);

}  // namespace Vorlane::GalleryLook
