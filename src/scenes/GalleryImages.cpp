// The gallery's pages with images and shapes.

#include <cmath>

#include "engine/Resources.h"
#include "scenes/GalleryPages.h"
#include "ui/Plate.h"

namespace Vorlane::GalleryLook {
namespace {

// Pads the number to two digits: 7 loads "Faces/face_07" and 12 loads "Faces/face_12". The index
// must not be negative, since a minus sign would end up in the name.
std::shared_ptr<Sprite> Face(int index) {
    return Resources::Load<Sprite>(index < 10 ? "Faces/face_0" + std::to_string(index)
                                              : "Faces/face_" + std::to_string(index));
}

/// One of `count` equal places from left to right, with room for a caption below.
Place Slot(int index, int count, float bottom = 36) {
    // Slot 1 of 3 spans 1/3 to 2/3 of the parent. The height then loses `bottom` and the place
    // rises by half of that, so the top edge stays where it was and the whole gap opens at the
    // bottom.
    const float width = 1.0f / float(count);
    Place place = Share(float(index) * width, 0, float(index + 1) * width, 1);
    place.size = {-10, -bottom};
    place.position = {0, bottom / 2};
    return place;
}

// The caption strip that goes with Slot. It is 30 high and fits in the 36 that Slot leaves free,
// provided that both get the same index, count and parent.
Place Below(int index, int count) {
    const float width = 1.0f / float(count);
    return {{float(index) * width, 0}, {float(index + 1) * width, 0}, {0.5f, 0}, {0, 0}, {0, 30}};
}

/// One of four equal places, in two rows.
Place Quarter(int index) {
    // Heights count upwards, so 0 and 1 are the upper row: index 0 gives (0, 0.5), the top left,
    // and index 3 gives (0.5, 0), the bottom right.
    const float x = index % 2 ? 0.5f : 0, y = index < 2 ? 0.5f : 0;
    return Share(x, y, x + 0.5f, y + 0.5f);
}

void AddRounds(Rect& card) {
    const float radii[] = {0, 12, 30, 60};
    for (int i = 0; i < 4; ++i) {
        Rect& cell = Ui::Group(card, "Case", Quarter(i));
        Ui::Box(cell, "Boite", {.place = Fill(8), .color = i % 2 ? Green : Blue, .radius = radii[i]});
        Ui::Label(cell, "Rayon", {.text = std::to_string(int(radii[i])), .size = 30, .color = Cream, .bold = true});
    }
}

void AddFrames(Rect& card) {
    // Each word is both the end of the sprite's name and the visible caption, so rewording one
    // also changes which sprite is loaded.
    const char* names[] = {"commune", "rare", "epique", "legendaire"};
    for (int i = 0; i < 4; ++i) {
        Rect& cell = Ui::Group(card, "Case", Quarter(i));
        Image& frame =
            Ui::Box(cell, "Cadre",
                    {.place = Fill(6), .sprite = Resources::Load<Sprite>("UI/Kit/kit_cadre_" + std::string(names[i]))});
        // Leaves the middle undrawn, so that only the border shows around the caption.
        frame.SetFillCentre(false);
        Caption(cell, names[i], Fill(20));
    }
}

void AddGauges(Rect& card) {
    const struct {
        const char* name;
        ImageMode mode;
    } gauges[] = {
        {"largeur", ImageMode::FillHorizontal}, {"hauteur", ImageMode::FillVertical}, {"tour", ImageMode::FillRadial}};
    for (int i = 0; i < 3; ++i) {
        Rect& cell = Ui::Group(card, "Case", Slot(i, 3));
        // Loads crest_02 to crest_04. The fixed zero in the name works only while i + 2 stays
        // below 10.
        const auto crest = Resources::Load<Sprite>("Crests/crest_0" + std::to_string(i + 2));
        // The same crest in faint black lies behind the gauge, so the part that is not yet filled
        // still shows as a silhouette.
        Ui::Box(cell, "Fond", {.color = Color(0, 0, 0, 0.35f), .sprite = crest, .keepAspect = true});
        Image& part = Ui::Box(cell, "Part", {.sprite = crest, .mode = gauges[i].mode, .keepAspect = true});
        // Runs smoothly between empty and full and never leaves 0 to 1: time 0 gives 0, about 1.57
        // gives 0.5 and about 3.14 gives 1. The Mover is a sibling of the image that it holds by
        // reference.
        part.AddSibling<Mover>([&part](float now) { part.SetFillAmount(0.5f - 0.5f * std::cos(now)); });
        Caption(card, gauges[i].name, Below(i, 3));
    }
}

void AddFits(Rect& card) {
    const auto art = Resources::Load<Sprite>("UI/match_loading_arena");
    for (int i = 0; i < 3; ++i) {
        Image& frame = Ui::Box(card, "Cadre", {.place = Slot(i, 3), .color = Line});
        // The third picture is larger than its frame, and this cuts off what sticks out.
        frame.AddSibling<RectMask>();
        // The first picture takes the frame's proportions, the second keeps its own and fits
        // inside, and the third gets a fitter below that makes it cover the frame.
        Image& picture = Ui::Box(frame, "Image", {.sprite = art, .keepAspect = i == 1});
        // The fitter wants width divided by height, so a picture of 1600 by 900 gives about 1.78.
        // Without a sprite there is no size to read, and the fitter is left out.
        if (i == 2 && art) picture.AddSibling<AspectFitter>(art->Size().x / art->Size().y, AspectFitter::EnvelopParent);
        Caption(card, i == 0 ? "étirée" : i == 1 ? "entière" : "couvrante", Below(i, 3));
    }
}

void AddPortraits(Rect& card) {
    for (int i = 0; i < 3; ++i) {
        Rect& cell = Ui::Group(card, "Case", Slot(i, 3));
        Ui::BoxOptions shape{.place = At(Anchor::Centre, {128, 128}), .color = Gold, .sprite = Ui::Disc()};
        // Assigns a whole new set of options, so the disc sprite from the line above is dropped as
        // well and the rounded box takes its place.
        if (i == 1) shape = {.place = At(Anchor::Centre, {128, 170}), .color = Green, .radius = 36};
        Image& mask = Ui::Box(cell, "Masque", shape);
        // Clips what is below it to its own shape, which is why the face is added to the mask and
        // not to the cell.
        mask.AddSibling<ShapeMask>();
        Image& face =
            Ui::Box(mask, "Visage", {.place = Fill(i == 1 ? 0 : 6), .sprite = Face(i * 4), .keepAspect = true});
        // Turns only the face, between -20 and 20, while the mask around it stays still.
        if (i == 2)
            face.AddSibling<Mover>(
                [&face](float now) { face.Object().SetLocalRotation(Euler(0, 0, 20 * std::sin(now * 2))); });
        Caption(card, i == 0 ? "disque" : i == 1 ? "coins ronds" : "en mouvement", Below(i, 3));
    }
}

void AddShadows(Rect& card) {
    const char* names[] = {"ombre", "contour", "les deux"};
    for (int i = 0; i < 3; ++i) {
        // The centres lie at 1/6, 1/2 and 5/6 of the width, the middles of the thirds that Below
        // uses for the captions. A height of 0.58 leaves more room underneath.
        Image& box = Ui::Box(card, "Boite",
                             {.place = Around({1 / 6.0f + float(i) / 3, 0.58f}, {100, 130}),
                              .color = i == 1 ? Blue : Red,
                              .radius = 22});
        // The first box gets only the shadow, the second only the outline, and the third both.
        if (i != 1) {
            auto& shadow = box.AddSibling<Shadow>();
            shadow.color = {0, 0, 0, 0.45f};
            shadow.offset = {8, -12};
        }
        if (i != 0) {
            auto& outline = box.AddSibling<Outline>();
            outline.color = Cream;
            outline.offset = {4, -4};
        }
        Caption(card, names[i], Below(i, 3));
    }
}

void AddTiles(Rect& card) {
    Image& tiles =
        Ui::Box(card, "Carreaux", {.sprite = Resources::Load<Sprite>("Crests/crest_05"), .mode = ImageMode::Tiled});
    tiles.SetBorderMultiplier(3);
    tiles.SetAlpha(0.8f);
    card.AddSibling<RectMask>();
}

void AddFades(Rect& card) {
    Image& back = Ui::Box(card, "Fond", {.color = Line, .radius = 18});
    for (int i = 0; i < 4; ++i) {
        Rect& cell = Ui::Group(back, "Case", Share(float(i) * 0.25f, 0, float(i + 1) * 0.25f, 1));
        // The group's alpha applies to the face and the label together. It falls by 0.25 for each
        // cell, and the label's text repeats the same steps as 100, 75, 50 and 25 %, so both
        // formulas must change together.
        cell.AddSibling<CanvasGroup>().SetAlpha(1 - float(i) * 0.25f);
        Ui::Box(cell, "Visage", {.place = Fill(4, 40, 4, 4), .sprite = Face(i + 2), .keepAspect = true});
        Ui::Label(cell, "Part",
                  {.text = std::to_string(100 - i * 25) + " %",
                   .size = 24,
                   .place = Place{{0, 0}, {1, 0}, {0.5f, 0}, {0, 12}, {0, 30}},
                   .color = Cream});
    }
}

// --- shapes ---

void AddGenerated(Rect& card) {
    const std::shared_ptr<Sprite> shapes[] = {Ui::RoundBox(), Ui::Disc(), Ui::Ring(), Ui::SoftGlow()};
    for (int i = 0; i < 4; ++i) {
        Rect& cell = Ui::Group(card, "Case", Slot(i, 4));
        Ui::Box(cell, "Forme",
                {.color = i % 2 ? Gold : Green,
                 .sprite = shapes[i],
                 .mode = ImageMode::FillHorizontal,
                 .keepAspect = true});
        // Reads the name from the sprite itself, so all four shapes must exist by now.
        Caption(card, shapes[i]->name, Below(i, 4));
    }
}

void AddRays(Rect& card) {
    // Added before the picture and therefore drawn behind it. The area is 232 wide against 170,
    // which leaves 31 on each side for the rays.
    auto& rays = Ui::Group(card, "Rayons", At(Anchor::Centre, {232, 232})).AddSibling<Rays>();
    rays.SetColor(Gold);
    rays.turning = 17;
    Ui::Box(card, "Carte",
            {.place = At(Anchor::Centre, {170, 170}),
             .sprite = Resources::Load<Sprite>("Powers/Eruption"),
             .keepAspect = true});
}

void AddRow(Rect& card) {
    // Lays the cards out side by side: five of 150 with four gaps of 18 take 822.
    auto& row = card.AddSibling<LinearGroup>(false);
    row.align = Anchor::Centre;
    row.spacing = 18;
    for (int i = 0; i < 5; ++i) {
        Image& face = Ui::Box(card, "Carte",
                              {.place = At(Anchor::Centre, {150, 190}), .color = i % 2 ? Blue : Red, .radius = 20});
        Ui::Box(face, "Visage", {.place = Fill(12), .sprite = Face(i + 8), .keepAspect = true});
        // Scales between 0.9 and 1.1. Adding i shifts each card's phase, so the swelling travels
        // along the row. The index is captured by value because the loop variable is gone when the
        // Mover runs.
        face.AddSibling<Mover>(
            [&face, i](float now) { face.Object().SetLocalScale(1 + 0.1f * std::sin(now * 1.5f + float(i))); });
    }
}

/// A RawImage whose UV rectangle moves over a larger picture.
void AddWindow(Rect& card) {
    auto& window = Ui::Group(card, "Fenetre").AddSibling<RawImage>();
    window.SetTexture(Resources::Load<Texture>("UI/match_loading_arena"));
    window.AddSibling<Mover>([&window](float now) {
        // The left edge moves between 0 and 0.6 and the part shown is 0.4 wide, so the right edge
        // reaches 1 at most and the view stays inside the picture. A wider part needs a shorter
        // swing.
        window.SetUv({0.3f + 0.3f * std::sin(now * 0.5f), 0.2f, 0.4f, 0.65f});
    });
}

void AddTurned(Rect& card) {
    for (int i = 0; i < 7; ++i) {
        // A pivot of -1.2 lies 180 below the sheet's lower edge (1.2 times 150). All sheets share
        // that point, so turning them spreads them like a fan.
        const Place place = Around({0.5f, -0.25f}, {104, 150}).WithPivot({0.5f, -1.2f});
        Image& sheet = Ui::Box(card, "Carte", {.place = place, .color = Lerp(Blue, Gold, float(i) / 6), .radius = 16});
        // Goes from 27 for the first sheet through 0 for the fourth to -27 for the seventh.
        // Another number of sheets needs other values here and in the colour's division by 6.
        sheet.Object().SetLocalRotation(Euler(0, 0, 27 - 9 * float(i)));
        sheet.AddSibling<Shadow>().offset = {-3, -4};
        Ui::Label(sheet, "Numero",
                  {.text = std::to_string(i + 1),
                   .size = 36,
                   .place = At(Anchor::TopLeft, {44, 44}, {4, -6}),
                   .color = Night,
                   .bold = true});
    }
}

}  // namespace

void AddImages(Rect& page) {
    AddRounds(Card(page, "Coins ronds", 0, 0));
    AddFrames(Card(page, "Cadres évidés", 1, 0));
    AddGauges(Card(page, "Jauges", 2, 0));
    AddFits(Card(page, "Proportions", 3, 0));
    AddPortraits(Card(page, "Masques", 0, 1));
    AddShadows(Card(page, "Ombre et contour", 1, 1));
    AddTiles(Card(page, "Carreaux", 2, 1));
    AddFades(Card(page, "Opacité de groupe", 3, 1));
}

void AddShapes(Rect& page) {
    // Takes two of the four columns, so the next cards start at column 2. In the row below, the
    // first card takes three.
    AddGenerated(Card(page, "Formes toutes faites", 0, 0, 2));
    AddRays(Card(page, "Triangles libres", 2, 0));
    AddTurned(Card(page, "Pivot et rotation", 3, 0));
    AddRow(Card(page, "Rangée qui respire", 0, 1, 3));
    AddWindow(Card(page, "Une part de texture", 3, 1));
}

}  // namespace Vorlane::GalleryLook
