#pragma once
#include <memory>

#include "engine/Texture.h"

namespace Vorlane {

/// Crest textures for the pieces of players without a picture, rendered once per logo, padding and colour.
struct CrestTexture {
    static constexpr int Size = 256;  // pixels; three times what the largest phone shows of a piece

    /// The logo on a plain background; `padding` is the empty share on each side. Null without a logo.
    static std::shared_ptr<Texture> Get(const std::shared_ptr<Sprite>& logo, float padding, Color background);
};

}  // namespace Vorlane
