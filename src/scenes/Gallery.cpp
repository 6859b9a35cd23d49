/*
 * Builds a scene with a camera, a sun and a canvas whose pages share one header with a title,
 * arrows and dots. BuildGallery creates the Gallery component, fills the pages one after another
 * and registers them through AddPage. From its start on, Gallery keeps one page visible and
 * switches the page's dot and 3D stage along with it. The pages have to be registered before it
 * starts, because starting already reads the list.
 */
#include "scenes/Gallery.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/Renderers.h"
#include "engine/Resources.h"
#include "engine/ui/QuickTaps.h"
#include "scenes/GalleryPages.h"

namespace Vorlane {

using namespace GalleryLook;

namespace {

/// Switches between the pages.
class Gallery : public Component {
public:
    struct Page {
        std::string title;
        Ref<Rect> rect;
        Ref<SceneObject> stage;  // its 3D objects, if any
        Ref<Image> dot;
    };
    std::vector<Page> pages;
    Ref<Label> title;
    Ref<Image> background;

    // Adding the page count keeps the dividend from going negative when stepping back. With nine
    // pages, page 0 and -1 give 8 % 9 = 8, and page 8 and +1 give 18 % 9 = 0. The list must not be
    // empty.
    void TurnPages(int by) { Show((shown + by + int(pages.size())) % int(pages.size())); }
    // Expects a valid index into `pages`. It sets the state of every page, not just the two that
    // change, so it works from any earlier state.
    void Show(int index) {
        shown = index;
        for (int i = 0; i < int(pages.size()); ++i) {
            pages[size_t(i)].rect->Object().SetActive(i == index);
            pages[size_t(i)].dot->SetColor(i == index ? Gold : Line);
            // The stage is an object of the scene, not a child of the page's rectangle, so hiding
            // the rectangle would leave it visible.
            if (pages[size_t(i)].stage) pages[size_t(i)].stage->SetActive(i == index);
        }
        title->SetText(pages[size_t(index)].title);
        // A page with a stage needs the full-size box out of the way to let the camera's picture
        // through.
        background->SetEnabled(!pages[size_t(index)].stage);
    }

private:
    // The pages are all built active; this first call hides the others.
    void OnStarted() override { Show(shown); }
    int shown = 0;
};

/// Widens the field of view on narrow screens, so that the whole stage stays visible.
class FitStage : public Component {
private:
    void OnFrame() override {
        constexpr float usual = 38, designedAspect = 2.2f;  // vertical field of view; width / height
        Camera& camera = *Get<Camera>();
        // Half the width seen at distance 1 in the designed view: tan(19°) * 2.2 is about 0.76. At
        // an aspect of 1.5 the next line gets 2 * atan(0.505), about 53.6 degrees. From 2.2
        // upwards the usual 38 remain.
        const float halfWidth = std::tan(usual / 2 * DegToRad) * designedAspect;
        camera.fieldOfView = std::max(usual, 2 * RadToDeg * std::atan(halfWidth / camera.Aspect()));
    }
};

void AddCameraAndSun(Scene& scene) {
    SceneObject& camera = scene.Add("Camera");
    camera.SetPosition({0, 6.6f, -13.5f});
    camera.SetRotation(Euler(25, 0, 0));
    camera.Add<Camera>().background = Night;
    camera.Add<FitStage>();
    SceneObject& sun = scene.Add("Soleil");
    sun.SetRotation(Euler(50, -32, 0));
    sun.Add<Sun>();
}

void AddTurnButton(Rect& bar, Gallery& gallery, const char* name, const char* arrow, Anchor side, int by) {
    auto& button = Ui::Button(bar, name, {.place = At(side, {110, 84}), .color = Gold, .radius = 28});
    Ui::Label(button, "Texte", {.text = arrow, .size = 64, .color = Night, .bold = true});
    button.AddSibling<QuickTaps>();
    // `by` is copied because the parameter no longer exists when the click comes.
    button.Clicked.Add(&gallery, [&gallery, by] { gallery.TurnPages(by); });
}

void AddPage(Gallery& gallery, Rect& dots, std::string title, Rect& rect, SceneObject* stage = nullptr) {
    // The number of pages registered so far is the new page's index, so this must run before the
    // push_back. The first dot stands at 0, the ninth at 240.
    const Place place = At(Anchor::Left, {18, 18}, {float(gallery.pages.size()) * 30, 0});
    Image& dot = Ui::Box(dots, "Point", {.place = place, .sprite = Ui::Disc()});
    gallery.pages.push_back({std::move(title), rect, stage, dot});
}

}  // namespace

namespace GalleryLook {

// Places a card on a grid of four columns and two rows. A card that spans several cells also takes
// the gaps between them, so its edges line up with its neighbours. Column plus columns may not
// exceed 4, nor row plus rows 2, or the card leaves the page.
Rect& Card(Rect& page, const std::string& title, int column, int row, int columns, int rows) {
    constexpr float gap = 16, width = (PageSize.x - 3 * gap) / 4, height = (PageSize.y - gap) / 2;
    const Vec2 size{width * float(columns) + gap * float(columns - 1), height * float(rows) + gap * float(rows - 1)};
    const Vec2 corner{(width + gap) * float(column), -(height + gap) * float(row)};
    Image& card = Ui::Box(page, title, {.place = At(Anchor::TopLeft, size, corner), .color = Panel, .radius = 26});
    const Place top{{0, 1}, {1, 1}, {0.5f, 1}, {0, -12}, {-48, 40}};
    Ui::Label(card, "Titre",
              {.text = title, .size = 25, .place = top, .color = Gold, .align = Align::Left, .bold = true});
    // Callers get this inner area, not the card. The title strip ends 52 below the card's top
    // edge, and the content starts at 64.
    return Ui::Group(card, "Contenu", Fill(24, 20, 24, 64));
}

Label& Caption(Component& parent, const std::string& text, Place place) {
    return Ui::Label(parent, "Legende", {.text = text, .size = 20, .smallest = 12, .place = place, .color = Muted});
}

}  // namespace GalleryLook

void BuildGallery(Scene& scene) {
    AddCameraAndSun(scene);
    Canvas& canvas = Ui::Root("Galerie", 100);
    // Created before the header and the pages, because the arrow buttons and AddPage hold on to
    // it.
    auto& gallery = canvas.AddSibling<Gallery>();
    gallery.background = Ui::Box(canvas, "Fond", {.color = Night});

    Rect& bar = Ui::Group(canvas, "Entete", Place{{0.5f, 1}, {0.5f, 1}, {0.5f, 1}, {0, -28}, {PageSize.x, 96}});
    gallery.title = Ui::Label(bar, "Titre",
                              {.size = 58,
                               .place = Fill(140, 26, 140, 0),
                               .color = Cream,
                               .font = Resources::Load<Font>("Fonts/LuckiestGuy Dynamique SDF")});
    AddTurnButton(bar, gallery, "Page precedente", "‹", Anchor::Left, -1);
    AddTurnButton(bar, gallery, "Page suivante", "›", Anchor::Right, 1);
    // Nine dots at steps of 30, less the gap of 12 after the last one: 258 wide. The 9 must follow
    // the number of pages in the two tables below, or the row of dots is no longer centred.
    Rect& dots = Ui::Group(bar, "Points", At(Anchor::Bottom, {9 * 30 - 12, 18}));

    // The explicit return type matters: without it the lambda would return a copy of the
    // rectangle. The page sits 68 below the centre to make room for the header.
    auto newPage = [&](const char* name) -> Rect& {
        return Ui::Group(canvas, name, Around({0.5f, 0.5f}, PageSize, {0, -68}));
    };
    const struct {
        const char* title;
        void (*fill)(Rect&);
    } pages2D[] = {{"Commandes", AddControls}, {"Textes", AddTexts},   {"Images", AddImages},
                   {"Formes", AddShapes},      {"Écrans", AddWidgets}, {"Fenêtres et listes", AddLists},
                   {"Cartes", AddPlayerCards}};
    for (const auto& page : pages2D) {
        Rect& rect = newPage(page.title);
        page.fill(rect);
        AddPage(gallery, dots, page.title, rect);
    }
    const struct {
        const char* title;
        void (*fill)(SceneObject&, Rect&);
    } pages3D[] = {{"Volumes et matières", AddSolids}, {"Particules et lignes", AddEffects}};
    // These pages are filled in two places, the stage in the scene and the rectangle on the
    // canvas. The stage is handed to AddPage so that Show can switch both.
    for (const auto& page : pages3D) {
        Rect& rect = newPage(page.title);
        SceneObject& stage = scene.Add(page.title);
        page.fill(stage, rect);
        AddPage(gallery, dots, page.title, rect, &stage);
    }
}

}  // namespace Vorlane
