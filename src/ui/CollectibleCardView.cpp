#include "ui/CollectibleCardView.h"

#include <algorithm>
#include <cmath>

#include "base/Hash.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Input.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "ui/CardLight.h"
#include "ui/GameUi.h"
#include "ui/Padlock.h"
#include "ui/PlayerCardLook.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {
namespace {

constexpr Color Cream{1, 0.93f, 0.79f}, Graphite{0.035f, 0.045f, 0.065f};
constexpr Color Faded = Color::Hex(0xA9BBC2), Hidden = Color::Hex(0x2D5368);

/// `centre` is measured from the card's upper left corner, downwards.
Place Spot(Vec2 centre, Vec2 size) {
    return Place{{0, 1}, {0, 1}, {0.5f, 0.5f}, {centre.x, -centre.y}, size};
}

}  // namespace

Color CollectibleCardView::Tone(int rarity) {
    switch (rarity) {
        case 1: return {0.28f, 0.67f, 1};
        case 2: return {0.25f, 0.88f, 0.82f};
        case 3: return {1, 0.68f, 0.25f};
        default: return {0.77f, 0.49f, 0.30f};
    }
}

std::shared_ptr<Sprite> CollectibleCardView::FrameFor(int rarity, bool small) {
    constexpr const char* names[] = {"card_frame_common_v5", "card_frame_rare_v5", "card_frame_epic_v5",
                                     "card_frame_legendary_v6"};
    return Resources::Load<Sprite>((small ? "UI/Cards/Small/" : "UI/Cards/") +
                                   std::string(names[std::clamp(rarity, 0, 3)]));
}

Rect& CollectibleCardView::Create(Component& parent, const Data& shown) {
    Rect& card = Ui::Group(parent, "Carte mobile", At(Anchor::Centre, Size));
    auto& view = card.AddSibling<CollectibleCardView>();
    view.data = shown;
    view.Fit();
    if (!shown.remoteArtKey.empty()) view.LoadRemoteArt();
    return card;
}

Rect& CollectibleCardView::CreateBack(Component& parent) {
    Rect& card = Ui::Group(parent, "Dos");
    card.AddSibling<AspectFitter>(Size.x / Size.y);
    const Color edge = Color::Hex(0xB4641C);
    GameUi::Panel(card, "Tranche", Fill(0, -14, 0, 30),
                  {.top = edge, .bottom = edge, .edge = edge, .radius = 30, .depth = 0, .gloss = 0, .shadow = 0.5f});
    if (const auto art = GameUi::Art("Kit/kit_dos_carte"))
        Ui::Box(card, "Image", {.sprite = art});
    else
        GameUi::Title(card, "Point", {.text = "?", .size = 220, .color = GameUi::Gold});
    return card;
}

void CollectibleCardView::Fit() {
    const Rect* host = Get<Rect>()->ParentRect();
    const Vec2 room = host ? host->Size() : Size;
    if (built && room == hostSize) return;
    hostSize = room;
    const float scale = std::max(0.001f, std::min(room.x / Size.x, room.y / Size.y));
    Object().SetLocalScale({scale, scale, 1});
    const bool fitsSmall = scale * Size.x <= SmallUpTo;
    if (built && small == fitsSmall) return;
    built = true;
    small = fitsSmall;
    Build();
}

void CollectibleCardView::Build() {
    GameUi::Clear(*this);
    const Color side = Tone(data.rarity) * (data.owned ? 0.55f : 0.3f);
    edge = GameUi::Panel(
        *this, "Tranche", Fill(0, -18, 0, 60),
        {.top = side.WithAlpha(1), .bottom = side.WithAlpha(1), .radius = 44, .line = 7, .depth = 0, .gloss = 0});
    ground = Ui::Box(
        *this, "Ambiance",
        {.place = Fill(16), .color = Lerp(Color(0.035f, 0.055f, 0.09f), Tone(data.rarity), 0.23f), .radius = 34});
    AddPicture();
    AddPower();
    if (!data.owned) AddLock();
    Ui::Box(*this, "Cadre illustre",
            {.color = data.owned ? Color::White : Color(0.55f, 0.55f, 0.6f), .sprite = FrameFor(data.rarity, small)});
    if (data.owned) {
        light = Ui::Group(*this, "Reflets").AddSibling<CardLight>();
        light->SetCatchesTouches(false);
        light->Setup(float(Fnv1aUtf16(data.name) % 1000) / 1000, data.rarity == 3);
    }
    if (data.corners) AddCorners();
    AddWords();
    AddStrip();
}

void CollectibleCardView::AddPicture() {
    const float foot = HasRichFrame() ? 232 : 204;
    if (!data.art && data.emblem)
        standIn = Ui::Box(*this, "Embleme",
                          {.place = Fill(90, foot + 70, 90, 90),
                           .color = Color::White.WithAlpha(0.5f),
                           .sprite = data.emblem,
                           .keepAspect = true});
    picture = Ui::Group(*this, "Illustration", Fill(22, foot, 22, 22)).AddSibling<RawImage>();
    picture->SetCatchesTouches(false);
    picture->SetColor(data.owned ? Color::White : Color(0.62f, 0.7f, 0.78f));
    if (data.art) ShowPicture(data.art, data.sceneArt);
    if (!data.owned) Ui::Box(*this, "Voile", {.place = Fill(22, foot, 22, 22), .color = Color::Hex(0x0E3A56, 0.66f)});
}

/// Crops the picture to its frame: full height, or only the upper part of plain portraits; excess width is cut on both
/// sides.
void CollectibleCardView::ShowPicture(const std::shared_ptr<Sprite>& sprite, bool wholeHeight) {
    if (!picture || !sprite || !sprite->texture) return;
    if (standIn) standIn->Object().Destroy();
    const Vec2 room = picture->GetRect().Size();
    Area part = sprite->pixels;
    if (!wholeHeight) part.y += part.height * 0.28f, part.height *= 0.72f;
    const float wanted = room.x / std::max(1.0f, room.y);
    if (part.width > part.height * wanted) {
        part.x += (part.width - part.height * wanted) / 2;
        part.width = part.height * wanted;
    } else {
        part.y += part.height - part.width / wanted;
        part.height = part.width / wanted;
    }
    const Vec2 whole(sprite->texture->Width(), sprite->texture->Height());
    pictureUv = {part.x / whole.x, part.y / whole.y, part.width / whole.x, part.height / whole.y};
    picture->SetTexture(sprite->texture);
    picture->SetUv(pictureUv);
}

Task<> CollectibleCardView::LoadRemoteArt() {
    if (!AcquireRemoteArt) co_return;
    const auto fetched = AcquireRemoteArt(data.remoteArtKey);
    if (!fetched.Valid()) co_return;
    co_await fetched.Ended();
    if (!fetched.Succeeded() || !fetched.Result()) co_return;
    data.art = fetched.Result();
    data.sceneArt = true;
    ShowPicture(data.art, true);
}

void CollectibleCardView::AddPower() {
    const auto sign = data.power > 0 ? PlayerCardLook::PictureOf(Match::PowerId(data.power)) : nullptr;
    if (!sign) return;
    const float size = small ? 168 : 140, foot = HasRichFrame() ? 628 : 672;
    Image& image = Ui::Box(*this, "Symbole de pouvoir",
                           {.place = Spot({30 + size / 2, foot - size / 2}, Vec2(size)), .sprite = sign});
    if (!data.owned) image.SetColor({0.55f, 0.6f, 0.65f});
}

/// On its own plate: the frame's corners are too narrow for readable text.
void CollectibleCardView::AddCorner(const char* name, const std::string& text, Color ink, bool right) {
    constexpr float inset = 18;
    const float size = small ? 94 : 60, high = size + 14;
    Label& label = GameUi::Title(*this, name, {.text = text, .size = size, .color = ink});
    const float wide = std::max(100.0f, label.PreferredSize().x + 30);  // covers the frame's own corner
    const Vec2 middle{right ? Size.x - inset - wide / 2 : inset + wide / 2, inset + high / 2};
    Image& plate = Ui::Box(*this, "Coin", {.place = Spot(middle, {wide, high}), .color = Graphite, .radius = 24});
    label.Object().SetSiblingIndex(plate.Object().SiblingIndex());
    label.GetRect().Set(Spot(middle, {wide, high}));
}

void CollectibleCardView::AddCorners() {
    const Color ink = data.owned ? Cream : Faded;
    std::string level = data.owned && data.level > 0 ? std::to_string(data.level) : "?";
    if (level.size() == 1 && level != "?") level = "0" + level;
    AddCorner("Niveau", level, ink, false);
    AddCorner("Poste", data.role, ink, true);
    if (data.emblem && !small) {
        Image& emblem = Ui::Box(*this, "Origine",
                                {.place = Spot({516, 152}, {100, 100}), .sprite = data.emblem, .keepAspect = true});
        if (!data.owned) emblem.SetColor({0.6f, 0.6f, 0.6f});
    }
}

/// The coloured label on the upper edge: new, duplicate gain or selected.
void CollectibleCardView::AddStrip() {
    const bool gained = !data.gain.empty();
    if (!data.isNew && !gained && !data.selected) return;
    PlateLook look{.radius = 46, .line = 7, .depth = 0, .gloss = 0, .shadow = 0};
    if (data.isNew)
        look.top = Color::Hex(0xFF6A50), look.bottom = Color::Hex(0xD8352C);
    else if (gained)
        look.top = Color::Hex(0x2FA898), look.bottom = Color::Hex(0x14695F);
    else
        look.top = Color::Hex(0xFFDD66), look.bottom = Color::Hex(0xFFC23A);
    Plate& strip = GameUi::Panel(*this, "Bandeau", Spot({300, -10}, {400, 96}), look);
    const float size = small ? 78 : 62;
    const Place place = Fill(18, 6, 18, 8);
    if (data.isNew || gained)
        GameUi::Title(strip, "Texte",
                      {.text = data.isNew ? Texts::Get("Draw_BatchNew", "NOUVELLE") : data.gain,
                       .size = size,
                       .smallest = 34,
                       .place = place,
                       .tags = gained});
    else
        Ui::Label(strip, "Texte",
                  {.text = Texts::Get("Collection_StarterBadge", "TITULAIRE"),
                   .size = size,
                   .smallest = 40,
                   .place = place,
                   .color = Graphite,
                   .font = GameUi::DisplayFont()});
}

void CollectibleCardView::AddWords() {
    const Color ink = data.owned ? Cream : Faded,
                tone = data.owned ? Lerp(Tone(data.rarity), Color::White, 0.4f) : Hidden * 1.8f;
    const float middle = HasRichFrame() ? 780 : 786;
    if (small) {
        GameUi::Title(*this, "Nom",
                      {.text = ToUpper(data.name),
                       .size = 132,
                       .smallest = 60,
                       .place = Spot({300, middle}, {520, 140}),
                       .color = ink});
        return;
    }
    const float name = HasRichFrame() ? 727 : 748, rarity = HasRichFrame() ? 789 : 806,
                last = HasRichFrame() ? 838 : 854;
    GameUi::Title(*this, "Nom",
                  {.text = ToUpper(data.name),
                   .size = HasRichFrame() ? 82.0f : 76.0f,
                   .smallest = 44,
                   .place = Spot({300, name}, {500, 90}),
                   .color = ink});
    GameUi::Title(*this, "Rarete",
                  {.text = ToUpper(data.rarityName),
                   .size = 46,
                   .place = Spot({300, rarity}, {500, 52}),
                   .color = tone.WithAlpha(1)});
    GameUi::Text(*this, "Capacite",
                 {.text = ToUpper(data.ability),
                  .size = 50,
                  .smallest = 24,
                  .place = Spot({300, last}, {520, 54}),
                  .color = Color::White});
}

void CollectibleCardView::AddLock() {
    const float foot = HasRichFrame() ? 668 : 696;
    Padlock::Add(*this, Spot({300, foot / 2 + 20}, Padlock::Size));
}

void CollectibleCardView::Lean(Vec2 towards) {
    if (towards == lean) return;
    lean = towards;
    Object().SetLocalRotation(Euler(-9 * lean.y, 9 * lean.x, 0));
    if (light) light->SetLean(lean);
    if (!picture) return;
    // Zoom in and shift against the tilt, so that the picture seems to lie behind the frame.
    const float near = 0.045f * std::min(1.0f, Length(lean));
    const Vec2 size = pictureUv.Size() * (1 - 2 * near);
    const Vec2 corner = Vec2(pictureUv.x, pictureUv.y) + pictureUv.Size() * near * (Vec2(1) + lean);
    picture->SetUv({corner.x, corner.y, size.x, size.y});
}

void CollectibleCardView::SetOpacity(float opacity) {
    // The picture and the frame cover the layers below them. Faded alike, they would still add up to an opaque card.
    const float covered = std::pow(opacity, 6.0f);
    for (SceneObject* layer : Object().Children()) {
        if (layer->Get<Label>()) continue;
        const bool isCovered = layer->Get<Graphic>() == edge || layer->Get<Graphic>() == ground;
        layer->GetOrAdd<CanvasGroup>().SetAlpha(isCovered ? covered : opacity);
    }
}

void CardHoloTilt::OnFrame() {
    Vec2 towards{0};
    const Rect* rect = Get<Rect>();
    std::optional<Vec2> finger;
    if (Input::HasMouse()) finger = Input::MousePosition();
    for (const Touch& touch : Input::Touches())
        if (touch.IsDown() && rect->Contains(touch.position)) finger = touch.position;
    if (finger && !UiExperiencePreferences::ReducedMotion() && rect->Contains(*finger))
        if (const auto local = rect->ToLocal(*finger))
            towards = glm::clamp((*local - rect->Local().Centre()) / glm::max(Vec2(1), rect->Size() / 2.0f), Vec2(-1),
                                 Vec2(1));
    if (lean == towards) return;
    lean += (towards - lean) * std::min(1.0f, 14 * Time::RealDelta());
    if (Length(lean - towards) < 0.01f) lean = towards;
    if (auto* card = Object().GetInChildren<CollectibleCardView>()) card->Lean(lean);
}

}  // namespace Vorlane
