#pragma once
#include <vector>

#include "engine/ui/Ui.h"

namespace Vorlane {

/// Darkens the screen except for the framed elements, which get a golden border. It follows them when they move. With
/// nothing framed, everything is covered.
class Spotlight : public Graphic {
public:
    bool touchable = false;  // let touches through to the framed elements
    bool catchesAll = true;  // false: only touches of buttons that cost something (DeliberateTaps)
    bool glows = true;

    void Frame(const std::vector<Rect*>& things);
    /// True when a framed element was destroyed, for example because its screen was rebuilt.
    bool Lost() const;
    /// Whether a framed element has moved since the last frame.
    bool Moving() const { return Framed() != hole; }
    /// The rectangle around all framed elements, in this graphic's units; empty while one of them is hidden.
    std::optional<Area> Framed() const;

private:
    void OnLateFrame() override;
    bool Hit(Vec2 local) const override;
    void Fill(UiMesh& mesh) override;

    std::vector<Ref<Rect>> framed;
    std::optional<Area> hole;
};

}  // namespace Vorlane
