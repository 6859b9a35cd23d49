/*
 * Plays the change from one division to the next: the old emblem charges up, the new one bursts
 * out at Impact, and words, palms and squad follow until Revealed. Build creates the parts, and
 * the Show methods set their position, scale, colour and alpha from one time value, without using
 * the previous frame. OnFrame advances that time, and a press can move it straight to Revealed.
 * The sounds are the exception: they depend on the elapsed time and on a flag, so that they play
 * once.
 */
#include "ranked/PromotionWindow.h"

#include <algorithm>
#include <cmath>

#include "base/Easing.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "player/CollectionService.h"
#include "player/RankedService.h"
#include "ranked/PromotionEffects.h"
#include "ui/GameUi.h"
#include "ui/MotionAndSound.h"
#include "ui/SmallCard.h"

namespace Vorlane {
namespace {

constexpr Color Warm = Color::Hex(0xFFCF5E);
constexpr float Impact = LightRing::Closed, Revealed = 3.05f;  // seconds: the new emblem appears, all is shown
// The old emblem shrinks to 0.35 of its 440 units, so 154, beside the words about the previous
// division.
constexpr float OldSize = 440, OldAtRest = 0.35f, Settling = 0.85f;

/// Progress from 0 to 1 of a step that begins at `start` and takes `seconds`.
float StepProgress(float time, float start, float seconds) {
    return Clamp01((time - start) / seconds);
}

}  // namespace

void PromotionWindow::Build(Rect& page) {
    // Without a readable subject, a default rating change is shown instead of failing.
    rating = FromJson<OnlineRatingChange>(Subject()).value_or(OnlineRatingChange());
    from = DivisionOf(rating.before), to = DivisionOf(rating.after);
    const Vec2 screen = page.Size();
    // The Add methods read `tall`, `halfWidth`, `from` and `to`, so these are set first.
    halfWidth = screen.x / 2, tall = screen.x < 1.5f * screen.y;
    // A second Build, after a resize, would otherwise leave the old discs and lamps in the lists.
    players.clear(), lamps.clear();
    AddStadium(page);
    AddEmblems(page);
    AddWords(page);
    // Must follow AddWords, because it sets the width of the name label made there.
    AddTeam(page);
    button = GameUi::Button(page, "Continuer",
                            {.text = Texts::Get("Progress_Skip", "PASSER"),
                             .size = 76,
                             .tone = Tone::Gold,
                             .place = At(Anchor::Bottom, {793, 138}, {0, tall ? 24.0f : 20.0f})});
    button->Clicked.Add(this, &PromotionWindow::Press);
    // The button is new and says "skip" again. Clearing this lets ShowElapsed put the right
    // caption back if everything is already shown.
    revealed = false;
    // A rebuild in the middle of the animation keeps `elapsed`, and so doesn't repeat the opening
    // sound.
    if (elapsed == 0) PlaySound("notify", 0.86f, 0.6f);
    ShowElapsed();
}

// --- content ---

/// The home screen's stadium at night, also outside the safe area.
void PromotionWindow::AddStadium(Rect& page) {
    // The page may sit off centre on the screen, so the margin is added twice. With a page of 1800
    // on a screen of 2000, the stadium is 2200 wide and still reaches the far edge if the whole
    // margin is on one side.
    const Vec2 screen = Get<Rect>()->Size(), beyond = screen - page.Size();
    Rect& stadium = Ui::Group(page, "Stade", At(Anchor::Centre, screen + beyond));
    Ui::Box(stadium, "Fond", {.color = Color::Hex(0x1A1240)});
    // Without the picture, the plain dark box remains. With it, the fitter covers the whole
    // stadium and keeps the picture's proportions.
    if (const auto picture = MatchUi::Art("home_stadium"))
        Ui::Box(stadium, "Image", {.sprite = picture})
            .AddSibling<AspectFitter>(picture->Size().x / picture->Size().y, AspectFitter::EnvelopParent);
    night = Ui::Group(stadium, "Nuit").AddSibling<Shade>();
    night->SetCatchesTouches(false);
    rays = Ui::Group(stadium, "Rayons", Around({0.5f, 0.5f}, Vec2(2.2f * halfWidth), {0, tall ? 175.0f : 150.0f}))
               .AddSibling<Rays>();
    rays->count = 20;
    for (float side : {-1.0f, 1.0f}) AddFloodlight(stadium, side);
    celebration = Ui::Group(stadium, "Fete").AddSibling<Celebration>();
}

void PromotionWindow::AddFloodlight(Rect& stadium, float side) {
    const float x = side * (halfWidth - 188);
    const Color iron = Color::Hex(0x2A1748);
    Ui::Box(stadium, "Mat",
            {.place = Place{{0.5f, 1}, {0.5f, 1}, {0.5f, 1}, {x, -120}, {48, tall ? 690.0f : 510.0f}},
             .color = iron,
             .radius = 10});
    Image& frame =
        Ui::Box(stadium, "Projecteur", {.place = Around({0.5f, 1}, {212, 150}, {x, -64}), .color = iron, .radius = 20});
    // Two rows of three; i / 3 is a whole-number division that gives the row. Lamp 4 is in column
    // 1 of row 1, and spans 0.373 to 0.627 across and 0.56 to 0.94 upwards.
    for (int i = 0; i < 6; ++i)
        Ui::Box(frame, "Lampe",
                {.place = Share(float(i % 3) / 3 + 0.04f, i / 3 * 0.5f + 0.06f, float(i % 3 + 1) / 3 - 0.04f,
                                i / 3 * 0.5f + 0.44f),
                 .color = Color::Hex(0xFFF6D8, 0.35f),
                 .sprite = Ui::Disc(),
                 .keepAspect = true});
    // `lamps` holds the light around the floodlight, which ShowElapsed brightens at the impact.
    // The six discs keep their colour.
    lamps.push_back(
        Ui::Box(stadium, "Lumiere", {.place = Around({0.5f, 1}, {760, 620}, {x, -64}), .sprite = Ui::SoftGlow()}));
}

void PromotionWindow::AddEmblems(Rect& page) {
    glow = Ui::Box(page, "Lueur", {.place = At(Anchor::Centre, Vec2(1250)), .sprite = Ui::SoftGlow()});
    // The ring is drawn from the middle of its rectangle with radii of its own, so the size of 10
    // has no effect on it.
    ring = Ui::Group(page, "Anneau", At(Anchor::Centre, Vec2(10))).AddSibling<LightRing>();
    palms =
        Ui::Box(page, "Palmes",
                {.place = At(Anchor::Centre, {1120, 744}), .sprite = MatchUi::Art("Ranks/palmes"), .keepAspect = true});
    const auto emblem = [&page](const char* label, const std::string& division, float size) -> Image& {
        return Ui::Box(page, label,
                       {.place = At(Anchor::Centre, Vec2(size)),
                        .sprite = Resources::Load<Sprite>(Division::Icon(division)),
                        .keepAspect = true});
    };
    newEmblem = emblem("Nouvelle division", to, tall ? 614 : 540);
    oldEmblem = emblem("Ancienne division", from, OldSize);
}

void PromotionWindow::AddWords(Rect& page) {
    ribbon = Ui::Box(page, "Ruban",
                     {.place = At(Anchor::Top, {1060, 170}),
                      .color = Color::Hex(0xFFB733),
                      .sprite = MatchUi::Art("RubanResultat"),
                      .keepAspect = true});
    GameUi::Title(*ribbon, "Titre",
                  {.text = Texts::Get("RankUp_Title", "NOUVELLE DIVISION !"),
                   .size = 76,
                   .place = At(Anchor::Centre, {760, 110}, {0, 12})});

    Rect& block = Ui::Group(page, "Nouveau rang", At(Anchor::Centre, {1240, 297}, {0, tall ? -208.0f : -221.0f}));
    words = block.AddSibling<CanvasGroup>();
    name = GameUi::Title(
        block, "Division",
        {.text = ToUpper(Division::Name(to)), .size = 200, .smallest = 90, .color = Division::ColorOf(to)});
    // Has no text yet: ShowWords counts the rating up and writes it there.
    elo = GameUi::Title(block, "Elo", {.size = 76, .place = At(Anchor::Bottom, {460, 84}), .align = Align::Right});
    // The plus sign is fixed, so the window expects a rating that has risen.
    gain = GameUi::Title(block, "Gain",
                         {.text = "+" + ToUpper(Texts::Get("Ranked_Rating", "{0} Elo", {rating.after - rating.before})),
                          .size = 58,
                          .place = At(Anchor::Bottom, {420, 84}),
                          .color = GameUi::Gold,
                          .align = Align::Left});

    Rect& before = Ui::Group(page, "Rang precedent", At(Anchor::Centre, {390, 110}));
    // ShowEmblems reads this position to find where the old emblem comes to rest.
    before.SetPosition({-(halfWidth - (halfWidth > 1100 ? 300 : 230)), tall ? -310.0f : -292.0f});
    previous = before.AddSibling<CanvasGroup>();
    GameUi::Text(before, "Libelle",
                 {.text = Texts::Get("RankUp_Previous", "Division précédente"), .size = 38, .place = FromTop(0, 50)});
    GameUi::Title(before, "Division",
                  {.text = ToUpper(Division::Name(from)),
                   .size = 52,
                   .place = FromBottom(0, 58),
                   .color = Division::ColorOf(from)});
}

/// The player's squad.
void PromotionWindow::AddTeam(Rect& page) {
    constexpr Vec2 spots[] = {{-176, 32}, {0, 83}, {176, 25}, {-91, -131}, {88, -105}};
    const auto squad = The<CollectionService>().Squad();
    Rect& place = Ui::Group(page, "Equipe", At(Anchor::Centre, Vec2(10)));
    place.SetPosition({halfWidth - (halfWidth > 1100 ? 355 : 299), tall ? -306.0f : -274.0f});
    team = place.AddSibling<CanvasGroup>();
    // The leftmost disc reaches 176 + 81 = 257 units to the left of the group's middle; 270 leaves
    // a small gap.
    const float free = place.Where().position.x - 270;  // from the middle to the first player
    // The name is centred, so its width is twice the free space on one side. With a half width of
    // 960 on a wide page, the team is at 661, 391 units are free and the name gets 782.
    name->GetRect().Set(At(Anchor::Top, {2 * std::min(620.0f, free), 226}));
    for (size_t i = 0; i < squad.size() && i < std::size(spots); ++i) {
        const PlayerCard* card = CollectionCatalog::FindPlayer(squad[i]);
        // A card that the catalogue doesn't know leaves its spot empty; the others keep theirs.
        if (!card) continue;
        Rect& disc = AddPieceDisc(place, card, Color::Hex(0x2F7FD8), At(Anchor::Centre, {162, 176}, spots[i]));
        players.push_back({disc, spots[i]});
    }
}

// --- animation ---

void PromotionWindow::OnFrame() {
    RebuildOnResize();
    if (Closing()) return;
    elapsed += Time::RealDelta();
    ShowElapsed();
    // With reduced motion the new emblem is there from the start, so the sound doesn't wait for
    // the impact. After a skip, the next frame passes this line and plays it.
    if (impactPlayed || elapsed < (ReducedMotion() ? 0.12f : Impact)) return;
    impactPlayed = true;
    PlaySound("victory", 1, 0.85f);
    PlaySound("ui_confirm", 0.88f, 0.6f);
}

/// With reduced motion, the final picture shows at once.
void PromotionWindow::ShowElapsed() {
    // Only the picture is held at Revealed; `elapsed` runs on for the sound. `revealed` is
    // therefore true from the first Build, and the first press closes the window.
    const float time = ReducedMotion() ? Revealed : elapsed;
    // `charged` rises until the impact, and `lit` takes over from there within 0.25 s.
    const float lit = SmoothStep(StepProgress(time, Impact, 0.25f)), charged = StepProgress(time, 0, Impact);
    const auto dark = [lit](uint32_t before, float alphaBefore, uint32_t after, float alphaAfter) {
        return Lerp(Color::Hex(before, alphaBefore), Color::Hex(after, alphaAfter), lit);
    };
    night->top = dark(0x1E0F46, 0.95f, 0x3A1660, 0.9f);
    night->middle = dark(0x1B1240, 0.86f, 0x46206A, 0.5f);
    night->middleAt = 0.52f;
    night->bottom = dark(0x0C1A2E, 0.86f, 0x0A2C34, 0.42f);
    night->SetDirty();
    rays->SetColor(Warm.WithAlpha(0.1f * charged + 0.3f * lit));
    // The weak glow fades out while the strong one fades in, so that the alpha goes from 0.28 to
    // 0.8 without a jump.
    glow->SetColor(Color::Hex(0xFFE9B0, 0.28f * charged * (1 - lit) + 0.8f * lit));
    for (const Ref<Image>& lamp : lamps) lamp->SetColor(Color::Hex(0xFFF3CF, 0.12f + 0.88f * lit));
    ring->SetTime(time);
    // Negative before the impact, which Celebration takes as nothing to draw.
    celebration->SetTime(time - Impact);

    ShowEmblems(time);
    ShowWords(time);
    ShowTeam(time);
    const bool now = time >= Revealed;
    // Changes the caption once, on passing Revealed, and not on each frame.
    if (now && !revealed) GameUi::Caption(*button).SetText(Texts::Get("Progress_Continue", "CONTINUER"));
    revealed = now;
}

void PromotionWindow::ShowEmblems(float time) {
    const Vec2 middle{0, tall ? 175.0f : 150.0f};
    glow->GetRect().SetPosition(middle);
    ring->GetRect().SetPosition(middle);

    const float moved = SmoothStep(StepProgress(time, Impact, 0.72f)), charged = StepProgress(time, 0, Impact);
    // Both are placed from the page's centre, so the label's position can be used for the emblem,
    // 142 units higher.
    const Vec2 rest = previous->Get<Rect>()->Where().position + Vec2(0, 142);
    oldEmblem->GetRect().SetPosition(glm::mix(middle, rest, moved));
    const float scale = glm::mix(1 + 0.06f * charged, OldAtRest, moved);
    oldEmblem->Object().SetLocalScale({scale, scale, 1});
    // The shaking grows with the charge and dies away as the emblem moves off, so it comes to rest
    // upright.
    const float tremble = ReducedMotion() ? 0 : (1 - moved) * charged * 3.5f * std::sin(42 * time);
    oldEmblem->Object().SetLocalRotation(Euler(0, 0, tremble));

    const float appeared = StepProgress(time, Impact, Settling);
    // Starts at sin(0) when all is shown, long after the emblem has settled at 2.3 s, so the
    // breathing begins without a jerk.
    const float breath = ReducedMotion() ? 0 : 0.012f * std::sin(1.35f * std::max(0.0f, time - Revealed));
    const float size = appeared <= 0 ? 0.35f : 0.35f + 0.65f * Overshoot(appeared, 1.7f) + breath;
    newEmblem->GetRect().SetPosition(middle);
    newEmblem->Object().SetLocalScale({size, size, 1});
    newEmblem->SetAlpha(SmoothStep(StepProgress(time, Impact, 0.45f)));

    const float grown = StepProgress(time, 1.7f, 0.45f);
    palms->GetRect().SetPosition(middle - Vec2(0, 26));
    palms->SetAlpha(SmoothStep(grown));
    const float spread = 0.8f + 0.2f * Overshoot(grown, 1.2f);
    palms->Object().SetLocalScale({spread, spread, 1});
}

void PromotionWindow::ShowWords(float time) {
    const float drop = StepProgress(time, 1.6f, 0.35f);
    // Starts 260 units above its anchor at the top edge and falls past its resting place before it
    // settles.
    ribbon->GetRect().SetPosition({0, glm::mix(260.0f, tall ? -50.0f : -6.0f, Overshoot(drop, 0.9f))});
    const float appeared = SmoothStep(StepProgress(time, 1.95f, 0.5f));
    words->SetAlpha(appeared);
    const float swell = 0.86f + 0.14f * Overshoot(StepProgress(time, 1.95f, 0.45f), 1.4f);
    name->Object().SetLocalScale({swell, swell, 1});
    previous->SetAlpha(SmoothStep(StepProgress(time, 2.05f, 0.5f)));

    const float counted = SmoothStep(StepProgress(time, 2, 0.85f));
    // From 980 to 1010, the label shows 995 at 2.425 s, halfway through the count. It ends on the
    // exact new rating at 2.85 s, before Revealed.
    const int shown = int(std::nearbyint(glm::mix(float(rating.before), float(rating.after), counted)));
    elo->SetText(ToUpper(Texts::Get("Ranked_Rating", "{0} Elo", {shown})));
    // Measured again each time, since the text's width changes while the number counts up.
    const float left = elo->PreferredSize().x, right = gain->PreferredSize().x, gap = 36;
    // With widths of 300 and 200, `middle` is 50: the rating spans -268 to 32 and the gain 68 to
    // 268, which is centred on 0.
    const float middle = (left - right) / 2;  // centres both labels together
    // 230 and 210 are half the widths of the two label boxes. They turn the inner edges of the
    // texts into positions for the boxes' middles.
    elo->GetRect().SetPosition({middle - gap / 2 - 230, 0});
    gain->GetRect().SetPosition({middle + gap / 2 + 210, -4});
}

/// The players hop in one after the other, and keep hopping.
void PromotionWindow::ShowTeam(float time) {
    team->SetAlpha(SmoothStep(StepProgress(time, 2.05f, 0.15f)));
    for (size_t i = 0; i < players.size(); ++i) {
        // The fifth player sets off at 2.42 s and lands at 2.77 s, still before Revealed.
        const float start = 2.1f + 0.08f * float(i), appeared = StepProgress(time, start, 0.35f);
        // Hopping starts from height 0 at the moment of landing. The absolute value makes each
        // half wave a hop, about one every 0.87 s.
        const float hop = ReducedMotion() || appeared < 1 ? 0 : 26 * std::fabs(std::sin(3.6f * (time - start - 0.35f)));
        const float below = 520 * (1 - Overshoot(appeared, 1.1f));
        players[i].disc->SetPosition(players[i].home + Vec2(0, hop - below));
    }
}

void PromotionWindow::Press() {
    if (revealed) {
        PlaySound("ui_back");
        return Close();
    }
    // Never moves the time back. Showing it at once also sets `revealed`, so that the next press
    // closes the window.
    elapsed = std::max(elapsed, Revealed);
    ShowElapsed();
}

}  // namespace Vorlane
