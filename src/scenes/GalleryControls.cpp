// The gallery's pages with controls and texts.

#include <cmath>

#include "engine/Resources.h"
#include "scenes/GalleryPages.h"

namespace Vorlane::GalleryLook {
namespace {

// The label's name matters: AddButtons looks it up as "Texte" to change it later.
Button& TextButton(Component& parent, const std::string& text, Place place, Color color, Color ink = Cream) {
    auto& button = Ui::Button(parent, "Bouton " + text, {.place = place, .color = color});
    Ui::Label(button, "Texte",
              {.text = text, .size = 30, .smallest = 16, .place = Fill(14, 4, 14, 4), .color = ink, .bold = true});
    return button;
}

// A strip across the full width, counted from the top. The step comes from this row's own height,
// so rows of different heights do not line up by index: Row(2) starts at 156, but Row(2, 76) at
// 180.
Place Row(int index, float height = 64, float gap = 14) {
    return {{0, 1}, {1, 1}, {0.5f, 1}, {0, -float(index) * (height + gap)}, {0, height}};
}

// --- controls ---

void AddButtons(Rect& card) {
    auto& play = TextButton(card, "Jouer", Row(0), Green);
    Label* count = play.Object().Find("Texte")->Get<Label>();
    // The lambda carries its own counter, hence `mutable`; the first click shows 1. The label is a
    // part of the button, so the pointer is good while the button exists.
    play.Clicked.Add([count, clicks = 0]() mutable { count->SetText("Jouer · " + std::to_string(++clicks)); });
    TextButton(card, "Verrouillé", Row(1), Red).SetInteractable(false);
    auto& art = Ui::Button(card, "Illustre",
                           {.place = Row(2, 76), .sprite = Resources::Load<Sprite>("UI/Kit/kit_bouton_principal")});
    // Row(2, 76) would start at 180. The two rows above are 64 high with gaps of 14, so the right
    // start is 2 * 78 = 156.
    art.Get<Rect>()->SetPosition({0, -156});
    Ui::Label(art, "Texte", {.text = "Sprite", .size = 30, .color = Night, .bold = true});
    auto& plain = Ui::Button(card, "Sans fond", {.place = Row(0, 50), .color = Color::Clear});
    // Below the picture button: 156 + 76 + 14 = 246.
    plain.Get<Rect>()->SetPosition({0, -246});
    Ui::Label(plain, "Texte", {.text = "Transparent, mais touché", .size = 24, .color = Muted});
    plain.Clicked.Add([&plain] { plain.Object().Find("Texte")->Get<Label>()->SetColor(Gold); });
}

void AddToggles(Rect& card) {
    const char* names[] = {"Français", "English", "Español"};
    for (int i = 0; i < 3; ++i) {
        // The row has no button that would take the touch, so its image has to catch it for the
        // toggle.
        Image& row = Ui::Box(card, names[i], {.place = Row(i), .color = Line, .radius = 20, .catchesTouches = true});
        auto& toggle = row.AddSibling<Toggle>();
        toggle.target = row;
        // The shared number ties the three toggles together as one choice.
        toggle.group = 1;
        Ui::Box(row, "Cercle", {.place = At(Anchor::Left, {36, 36}, {18, 0}), .color = Muted, .sprite = Ui::Ring()});
        // Centred in the circle: 25 + 22 / 2 and 18 + 36 / 2 are both 36.
        toggle.mark =
            Ui::Box(row, "Marque", {.place = At(Anchor::Left, {22, 22}, {25, 0}), .color = Gold, .sprite = Ui::Disc()});
        Ui::Label(row, "Texte",
                  {.text = names[i], .size = 28, .place = Fill(72, 0, 10, 0), .color = Cream, .align = Align::Left});
        // Comes last, once the target, the group and the mark are in place. The first language
        // starts switched on.
        toggle.Set(i == 0);
    }
}

void AddSlider(Rect& card) {
    auto& ring = Ui::Box(card, "Anneau", {.place = At(Anchor::Top, {150, 150}), .color = Line, .sprite = Ui::Ring()});
    auto& share = Ui::Box(ring, "Part", {.color = Gold, .sprite = Ui::Ring(), .mode = ImageMode::FillRadial});
    auto& text = Ui::Label(ring, "Valeur", {.size = 38, .color = Cream, .bold = true});
    const Place place{{0, 1}, {1, 1}, {0.5f, 1}, {0, -190}, {-30, 22}};
    Slider& slider = Ui::SlideBar(card, "Volume", place, Line, Green);
    slider.handle = Ui::Box(slider, "Poignee", {.place = Around({0, 0.5f}, {44, 44}), .sprite = Ui::Disc()}).GetRect();
    // One value drives both displays: 0.68 fills 68% of the ring and writes "68 %".
    slider.Changed.Add([&share, &text](float value) {
        share.SetFillAmount(value);
        text.SetText(std::to_string(RoundHalfEven(value * 100)) + " %");
    });
    // Set after the handler has been added, because the ring's share and the number are given no
    // starting value of their own.
    slider.Set(0.68f);
}

void AddInput(Rect& card) {
    InputField& field = Ui::Input(card, "Pseudo", Row(0, 72), "Votre pseudo");
    field.limit = 16;
    InputField& secret = Ui::Input(card, "Mot de passe", Row(1, 72), "Mot de passe");
    secret.password = true;
    auto& echo = Ui::Label(
        card, "Echo",
        {.text = "Écrivez, puis validez.", .size = 24, .place = Row(2, 72), .color = Muted, .ellipsis = true});
    // The echo label is created before this handler, which keeps a reference to it. Its ellipsis
    // cuts a greeting that is too long for the row.
    field.Submitted.Add([&echo](const std::string& text) { echo.SetText("Bonjour " + text + " !"); });
}

void AddList(Rect& card) {
    ScrollView& view = Ui::Scroll(card, "Classement");
    auto& column = view.content->AddSibling<LinearGroup>();
    column.spacing = 10;
    // The group sets the width of the rows, so the 100 given to them below is provisional. The
    // content's height follows the rows: 24 * 70 + 23 * 10 = 1910, and this is the length that can
    // be scrolled.
    column.controlWidth = column.fitHeight = true;
    for (int i = 1; i <= 24; ++i) {
        const std::string number = std::to_string(i);
        // Odd rows get the plain line colour and even rows a darker one, which keeps neighbours
        // apart.
        auto& row = Ui::Button(*view.content, "Ligne " + number,
                               {.place = At(Anchor::Top, {100, 70}), .color = i % 2 ? Line : Line * 0.85f});
        Ui::Label(row, "Rang",
                  {.text = number, .size = 30, .place = At(Anchor::Left, {70, 60}), .color = Gold, .bold = true});
        Ui::Label(row, "Nom",
                  {.text = "Joueur " + number,
                   .size = 26,
                   .place = Fill(76, 0, 10, 0),
                   .color = Cream,
                   .align = Align::Left});
    }
}

// --- texts ---

void AddSizes(Rect& card) {
    // Distance from the card's top to the next line. It grows by 1.25 times the size plus 8, so
    // the samples start at 0, 88, 151, 196.5 and 229.5. The step exceeds the box height of 1.2
    // times the size, so the boxes do not overlap.
    float top = 0;
    for (float size : {64.0f, 44.0f, 30.0f, 20.0f, 14.0f}) {
        const Place place{{0, 1}, {1, 1}, {0.5f, 1}, {0, -top}, {0, size * 1.2f}};
        Ui::Label(card, "Taille",
                  {.text = "Coup " + std::to_string(int(size)),
                   .size = size,
                   .place = place,
                   .color = Cream,
                   .align = Align::Left});
        top += size * 1.25f + 8;
    }
}

void AddStyles(Rect& card) {
    Ui::Label(card, "Gras", {.text = "Gras", .size = 40, .place = Row(0, 50), .color = Cream, .bold = true});
    Ui::Label(card, "Contour",
              {.text = "CONTOUR",
               .size = 52,
               .place = Row(1, 50),
               .color = Gold,
               .bold = true,
               .outline = 0.3f,
               .outlineColor = Color32(Color::Hex(0x4A1D12))});
    // The letter spacing is set through Restyle, after the label has been created with its other
    // options.
    Ui::Label(card, "Espace", {.text = "ESPACÉ", .size = 34, .place = Row(2, 50), .color = Muted})
        .Restyle([](TextStyle& style) { style.letterSpacing = 24; });
    Ui::Label(card, "Affiche",
              {.text = "But !",
               .size = 54,
               .place = Row(3, 56),
               .color = Cream,
               .font = Resources::Load<Font>("Fonts/LuckiestGuy Dynamique SDF")});
}

void AddFits(Rect& card) {
    const char* texts[] = {"Court", "Un titre plus long", "Un titre vraiment bien trop long pour sa place"};
    // The same style with three lengths of text: the size may shrink from 44 to 16, and what still
    // does not fit is cut with an ellipsis.
    for (int i = 0; i < 3; ++i) {
        Image& box = Ui::Box(card, "Cadre", {.place = Row(i), .color = Line, .radius = 14});
        Ui::Label(box, "Texte",
                  {.text = texts[i],
                   .size = 44,
                   .smallest = 16,
                   .place = Fill(12, 2, 12, 2),
                   .color = Cream,
                   .ellipsis = true});
    }
    // No smallest size is given here, to show the cut by itself.
    Ui::Label(card, "Coupe",
              {.text = "Coupé quand la place vient à manquer",
               .size = 26,
               .place = Row(3, 56),
               .color = Muted,
               .ellipsis = true});
}

// Tests wrapping at the card's width together with a forced break, and special letters and
// quotation marks that the font has to provide.
void AddParagraph(Rect& card) {
    Ui::Label(card, "Texte",
              {.text = "Cinq pions de chaque côté, une pichenette par tour : visez, dosez, et laissez "
                       "rouler. Le texte revient à la ligne tout seul, même après une apostrophe.\n"
                       "Les lettres « œ », “ß”, ñ, É et … sont là.",
               .size = 27,
               .color = Cream,
               .align = Align::Left,
               .vertical = VerticalAlign::Top,
               .wrap = true});
}

void AddAlignments(Rect& card) {
    const char* corners[] = {"↖", "Haut", "↗", "Gauche", "Centre", "Droite", "↙", "Bas", "↘"};
    Image& frame = Ui::Box(card, "Cadre", {.color = Line, .radius = 14});
    // All nine labels fill the same frame and differ in alignment alone. The remainder picks the
    // column and the quotient the row: i = 5 gives column 2, row 1, "Droite". This relies on both
    // enums counting from left to right and from top to bottom, starting at 0.
    for (int i = 0; i < 9; ++i)
        Ui::Label(frame, "Texte",
                  {.text = corners[i],
                   .size = 30,
                   .place = Fill(16),
                   .color = i == 4 ? Gold : Cream,
                   .align = Align(i % 3),
                   .vertical = VerticalAlign(i / 3)});
}

void AddTags(Rect& card) {
    const char* lines[] = {"Gain : <b>250</b> <sprite name=\"coin\">", "Rang <color=#F6C870>Légende</color>",
                           "Grand <size=60%>et petit</size>", "<Nom> <b>littéral</b>"};
    // Tags are read in the first three lines. The fourth has them switched off, so its angle
    // brackets must appear as written.
    for (int i = 0; i < 4; ++i)
        Ui::Label(card, "Balises",
                  {.text = lines[i], .size = 34, .smallest = 18, .place = Row(i, 62), .color = Cream, .tags = i < 3});
}

void AddWave(Rect& card) {
    auto& label = Ui::Label(
        card, "Vague",
        {.text = "LETTRE PAR LETTRE", .size = 76, .place = Fill(10, 60, 10, 0), .color = Cream, .bold = true});
    label.AddSibling<Mover>([&label](float now) {
        // Without this, the offsets would add up from frame to frame. The letters and vertices are
        // fetched afterwards so that they belong to the new layout.
        label.LayOutAgain();  // undo the last frame's offsets
        const auto letters = label.Letters();
        const auto vertices = label.Vertices();
        for (size_t i = 0; i < letters.size(); ++i) {
            // Letters that are not drawn, such as spaces, are skipped, but they still count in the
            // phase below.
            if (!letters[i].visible) continue;
            // Each letter lags half a radian behind the one before, so a full wave spans about
            // 12.6 letters.
            const float wave = std::sin(now * 4 - float(i) * 0.5f);
            // A drawn letter is a quad of four vertices. Moving them all by the same amount shifts
            // it by up to 14 either way without bending it.
            for (UiVertex& vertex : vertices.subspan(size_t(letters[i].first), 4)) {
                vertex.position.y += 14 * wave;
                // Maps the wave from -1..1 to 0..1, so the lowest point is cream and the highest
                // gold.
                vertex.color = Color32(Lerp(Cream, Gold, wave * 0.5f + 0.5f));
            }
        }
        // The vertices were changed in place, so the label has to be told once the loop is done.
        label.VerticesChanged();
    });
    Caption(card, "Chaque lettre bouge et se colore seule.", {{0, 0}, {1, 0}, {0.5f, 0}, {0, 0}, {0, 40}});
}

}  // namespace

// Fills the grid of four by two cells without an overlap: the list takes both rows of the last
// column, and the input card two columns of the lower row.
void AddControls(Rect& page) {
    AddButtons(Card(page, "Boutons", 0, 0));
    AddToggles(Card(page, "Un choix parmi trois", 1, 0));
    AddSlider(Card(page, "Curseur", 2, 0));
    AddList(Card(page, "Liste qui défile", 3, 0, 1, 2));
    AddInput(Card(page, "Saisie", 0, 1, 2));
    Rect& locked = Card(page, "Groupe voilé et verrouillé", 2, 1);
    // Added to the card's content area, so it dims and locks the buttons inside while the title
    // keeps its full colour. The buttons themselves are not locked one by one.
    auto& group = locked.AddSibling<CanvasGroup>();
    group.SetAlpha(0.4f);
    group.SetInteractable(false);
    for (int i = 0; i < 3; ++i) TextButton(locked, "Action", Row(i), i == 1 ? Blue : Green);
}

// Seven cards fill the same grid; the animated line gets two columns because its text is wide.
void AddTexts(Rect& page) {
    AddSizes(Card(page, "Tailles", 0, 0));
    AddStyles(Card(page, "Styles", 1, 0));
    AddFits(Card(page, "Taille automatique", 2, 0));
    AddParagraph(Card(page, "Paragraphe", 3, 0));
    AddAlignments(Card(page, "Alignements", 0, 1));
    AddTags(Card(page, "Balises", 1, 1));
    AddWave(Card(page, "Animation", 2, 1, 2));
}

}  // namespace Vorlane::GalleryLook
