#pragma once
#include <memory>

#include "engine/Texture.h"

namespace Vorlane {

/// The pictures on top of the pieces, painted once for each combination.
struct CrestTexture {
    static constexpr int Size = 256;  // three times what the largest phone shows of a piece

    /// A team's logo on a plain ground; `padding` is the empty share on each side. Null without a logo.
    static std::shared_ptr<Texture> Get(const std::shared_ptr<Sprite>& logo, float padding, Color background);
    /// A card's picture in a ring of its role's colour; `share` of the ring shines, from the top clockwise.
    static std::shared_ptr<Texture> Face(const std::shared_ptr<Sprite>& art, Color background, Color role, float share);
};

}  // namespace Vorlane
