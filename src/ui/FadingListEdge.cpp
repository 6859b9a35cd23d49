/*
 * Gives a scrolling list a mask whose lower edge fades, and switches it by the amount of content
 * still below. Add puts the component beside the list and swaps the rectangular mask for one that
 * follows the image's shape; OnLateFrame then sets or removes the fading sprite.
 */
#include "ui/FadingListEdge.h"

namespace Vorlane {
namespace {

/// Opaque at the top, transparent at the bottom.
std::shared_ptr<Sprite> FadingSprite() {
    static const std::shared_ptr<Sprite> sprite = [] {
        constexpr int Side = 64;
        Image32 image(Side, Side, {255, 255, 255, 255});
        // Row 0 is fully transparent, row 28 about half, and from row 56 up all is opaque.
        for (int y = 0; y < Side; ++y)
            for (int x = 0; x < Side; ++x) image.At(x, y).a = uint8_t(255 * std::min(1.0f, float(y) / (Side - 8)));
        // The border of 62 pixels takes in the whole gradient, so slicing stretches the opaque
        // part and not the fade.
        auto made = Sprite::Make("Fondu", Texture::FromImage("Fondu", image, {.mipmaps = true}), {0, 0, Side, Side},
                                 {0, Side - 2, 0, 1}, 100);
        made->solid = true;
        return made;
    }();
    return sprite;
}

}  // namespace

void FadingListEdge::Add(ScrollView& list) {
    auto& edge = list.AddSibling<FadingListEdge>();
    edge.list = list;
    edge.shape = list.Get<Image>();
    if (auto* mask = list.Get<RectMask>()) mask->Destroy();
    // The image only serves as the mask's shape and must not be drawn itself.
    list.AddSibling<ShapeMask>().showsShape = false;
    edge.shape->SetMode(ImageMode::Sliced);
}

void FadingListEdge::OnLateFrame() {
    constexpr float tolerance = 8;
    // Content 1000 high in a viewport of 600, scrolled by 150, leaves 250 below.
    const float below = list->content->Size().y - list->viewport->Size().y - list->content->Where().position.y;
    // The tolerance keeps the fade from lingering when the list rests a few units short of its
    // end.
    shape->SetSprite(below > tolerance ? FadingSprite() : nullptr);
}

}  // namespace Vorlane
