/*
 * Builds interface objects from option structs, so that a screen can describe an element in one
 * call. Child() creates the object with its Rect, and the builders add graphics and controls to
 * it. The larger controls are put together from the smaller builders: Scroll(), SlideBar() and
 * Input() start from a Box() and add their component beside its image. What they return is a
 * reference to a component in the tree, which can serve as the parent of the next call.
 */
#include "engine/ui/Ui.h"

#include <algorithm>

#include "engine/World.h"

namespace Vorlane::Ui {
namespace {

SceneObject& Child(Component& parent, std::string name, const Place& place) {
    SceneObject& object = parent.Object().AddChild(std::move(name));
    object.Add<Rect>(place);
    return object;
}

// A sprite wins over a radius. With neither, the image is left without a sprite.
void SetLook(Image& image, const std::shared_ptr<Sprite>& sprite, float radius) {
    if (sprite) {
        image.SetSprite(sprite);
        if (sprite->border != Vec4(0)) image.SetMode(ImageMode::Sliced);
    } else if (radius > 0) {
        image.SetSprite(RoundBox());
        image.SetMode(ImageMode::Sliced);
        // The round box has a border of 48, so a radius of 16 gives a multiplier of 3. A radius
        // below 1 counts as 1, which keeps the multiplier at 48 or less.
        image.SetBorderMultiplier(48 / std::max(1.0f, radius));
    }
}

}  // namespace

Canvas& Root(std::string name, int order, Vec2 reference) {
    // A root has no parent, so it can't go through Child().
    SceneObject& object = Scenes::NewObject(std::move(name));
    object.Add<Rect>();
    return object.Add<Canvas>(order, reference);
}

Rect& Group(Component& parent, std::string name, Place place) {
    return *Child(parent, std::move(name), place).Get<Rect>();
}

Image& Box(Component& parent, std::string name, const BoxOptions& options) {
    Image& image = Child(parent, std::move(name), options.place).Add<Image>();
    SetLook(image, options.sprite, options.radius);
    // Comes after SetLook() to override the mode chosen there. Simple counts as "not chosen", so a
    // sprite with a border stays sliced.
    if (options.mode != ImageMode::Simple) image.SetMode(options.mode);
    image.SetColor(options.color);
    image.SetKeepAspect(options.keepAspect);
    image.SetCatchesTouches(options.catchesTouches);
    return image;
}

Vorlane::Label& Label(Component& parent, std::string name, const LabelOptions& options) {
    Vorlane::Label& label = Child(parent, std::move(name), options.place).Add<Vorlane::Label>();
    TextStyle style;
    style.font = options.font;
    style.size = options.size;
    style.smallest = options.smallest;
    style.align = options.align;
    style.vertical = options.vertical;
    style.bold = options.bold;
    style.wrap = options.wrap;
    style.overflow = options.ellipsis ? Overflow::Ellipsis : Overflow::Show;
    style.tags = options.tags;
    style.outline = options.outline;
    style.outlineColor = options.outlineColor;
    label.SetStyle(std::move(style));
    label.SetText(options.text);
    label.SetColor(options.color);
    // Lets touches through to what is behind the text, such as the button it labels.
    label.SetCatchesTouches(false);
    return label;
}

Vorlane::Button& Button(Component& parent, std::string name, const ButtonOptions& options) {
    SceneObject& object = Child(parent, std::move(name), options.place);
    Image& image = object.Add<Image>();
    SetLook(image, options.sprite, options.radius);
    image.SetColor(options.color);
    auto& button = object.Add<Vorlane::Button>();
    // The button and its image sit on the same object; a caption is a separate Label() with the
    // button as its parent.
    button.target = image;
    return button;
}

ScrollView& Scroll(Component& parent, std::string name, Place place, bool vertical) {
    // A transparent background, so that a drag may also start between the items.
    Image& ground = Box(parent, std::move(name), {.place = place, .color = Color::Clear, .catchesTouches = true});
    // Cuts off the content that reaches beyond the view, since the content is a child of this
    // object.
    ground.AddSibling<RectMask>();
    auto& view = ground.AddSibling<ScrollView>();
    view.vertical = vertical;
    view.viewport = ground.GetRect();
    // The column spans the top edge and grows downwards; the row spans the left edge and grows to
    // the right.
    const Place column{{0, 1}, {1, 1}, {0.5f, 1}, {0, 0}, {0, 0}}, row{{0, 0}, {0, 1}, {0, 0.5f}, {0, 0}, {0, 0}};
    view.content = Group(ground, "Contenu", vertical ? column : row);
    return view;
}

Slider& SlideBar(Component& parent, std::string name, Place place, Color track, Color fill) {
    // A radius of 48 is the round box's own border, so its multiplier is 1.
    Image& bar = Box(parent, std::move(name), {.place = place, .color = track, .radius = 48, .catchesTouches = true});
    auto& slider = bar.AddSibling<Slider>();
    slider.transition = Selectable::Transition::None;
    slider.target = bar;
    // A child of the track, so it is drawn over it and moves with it.
    slider.fill = Box(bar, "Remplissage", {.place = Share(0, 0, 0, 1), .color = fill, .radius = 48}).GetRect();
    return slider;
}

InputField& Input(Component& parent, std::string name, Place place, std::string placeholder) {
    const Color ink = Color::Hex(0x12241F);
    Image& box = Box(parent, std::move(name), {.place = place, .radius = 16, .catchesTouches = true});
    auto& field = box.AddSibling<InputField>();
    field.target = box;
    // Both labels use the same options, so the placeholder stands exactly where the typed text
    // will.
    const LabelOptions line{.size = 34, .place = Fill(20, 6, 20, 6), .color = ink, .align = Align::Left};
    field.label = Label(box, "Texte", line);
    field.placeholder = Label(box, "Invite", line);
    // Set afterwards because `line` is shared and has no text of its own.
    field.placeholder->SetText(std::move(placeholder));
    field.placeholder->SetAlpha(0.5f);
    return field;
}

}  // namespace Vorlane::Ui
