#pragma once
// The builders that every screen uses. The parent is any component of an interface object.
//
//     pass = Ui::Button(hud, "Bouton Passer", {.place = At(Anchor::BottomRight, {220, 96}, {-20, 20})});
//     Ui::Label(*pass, "Texte", {.text = "PASSER", .size = 34, .smallest = 22});

#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Layout.h"

namespace Vorlane::Ui {

struct BoxOptions {
    Place place = Fill();
    Color color;
    std::shared_ptr<Sprite> sprite;
    ImageMode mode = ImageMode::Simple;
    float radius = 0;  // above 0: rounded corners of that many units, from the round box sprite
    bool catchesTouches = false;
    bool keepAspect = false;
};

struct LabelOptions {
    std::string text;
    float size = 36, smallest = 0;
    Place place = Fill();
    Color color;
    Align align = Align::Centre;
    VerticalAlign vertical = VerticalAlign::Middle;
    std::shared_ptr<Font> font;
    bool bold = false, wrap = false, ellipsis = false, tags = false;
    float outline = 0;
    Color32 outlineColor{0, 0, 0, 255};
};

struct ButtonOptions {
    Place place = Fill();
    Color color;
    std::shared_ptr<Sprite> sprite;
    float radius = 20;
};

/// A root object with a canvas. Only canvases of a higher order cover it.
Canvas& Root(std::string name, int order, Vec2 reference = {1920, 1080});
Rect& Group(Component& parent, std::string name, Place place = Fill());
Image& Box(Component& parent, std::string name, const BoxOptions& options = {});
Vorlane::Label& Label(Component& parent, std::string name, const LabelOptions& options);
Vorlane::Button& Button(Component& parent, std::string name, const ButtonOptions& options = {});
/// `content` of the view grows downwards; fill it, then size it or give it a LinearGroup that fits its height.
ScrollView& Scroll(Component& parent, std::string name, Place place = Fill(), bool vertical = true);
Slider& SlideBar(Component& parent, std::string name, Place place, Color track, Color fill);
InputField& Input(Component& parent, std::string name, Place place, std::string placeholder);

// Generated white shapes, to be tinted.
std::shared_ptr<Sprite> RoundBox();  // 128 pixels, border 48
std::shared_ptr<Sprite> Disc();
std::shared_ptr<Sprite> Ring();
std::shared_ptr<Sprite> SoftGlow();

}  // namespace Vorlane::Ui
