#pragma once
// Pictures inside texts: <sprite name="coin">. They all share one texture, so that a text needs only one draw call.

#include <string>
#include <string_view>

#include "engine/Texture.h"

namespace Vorlane {

class InlineSprites {
public:
    struct Sprite {
        Area uv;
        float aspect = 1;  // width / height
    };
    /// False when there is no room left.
    static bool Add(std::string name, const Image32& picture);
    /// Null when nobody added it and the content has no "TextSprites/NAME.png".
    static const Sprite* Find(std::string_view name);
    static const Texture* Sheet();
};

}  // namespace Vorlane
