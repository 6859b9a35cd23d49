/*
 * Builds a speech bubble for one side and shows an emote in it for a set time. Build leaves it
 * inactive; Show stores the emote, resets the clock and activates it; OnFrame then places,
 * animates and fades it until the time is up, and deactivates it again. Holding an emote is what
 * marks the bubble as in use.
 */
#include "match_hud/EmoteBubble.h"

#include <algorithm>
#include <utility>

#include "base/Easing.h"
#include "engine/Time.h"
#include "match_hud/NoticeColumn.h"
#include "match_hud/PitchCover.h"
#include "ui/GameUi.h"

namespace Vorlane::Match::Runtime {

static constexpr float Width = 196, Tail = 46;
static constexpr float NameX = 460;  // of a player's name, from the centre of the screen

EmoteBubble& EmoteBubble::Build(Component& parent, int slot, MatchRunner& runner) {
    Rect& root = Ui::Group(parent, "Bulle", At(Anchor::Top, {Width, Width}));
    auto& bubble = root.AddSibling<EmoteBubble>();
    bubble.side = slot;
    bubble.group = root.AddSibling<CanvasGroup>();
    bubble.group->SetBlocksTouches(false);
    const auto tail = [&](const char* name, float size, Color color) {
        Image& tip = Ui::Box(root, name, {.place = Around({0.5f, 1}, {size, size}), .color = color});
        tip.Object().SetLocalRotation(Euler(0, 0, 45));
        return Ref(tip.GetRect());
    };
    // Later siblings are drawn over earlier ones: the body covers the inner part of this darker
    // tip, and the lighter one, 14 smaller, covers the body's edge, which leaves a rim of 7 along
    // the point.
    bubble.tail[0] = tail("Bord de pointe", Tail, GameUi::Line);
    Plate& body = GameUi::Panel(
        root, "Corps", Fill(),
        {.top = Color::White, .bottom = Color::Hex(0xDDEBEA), .edge = Color::Hex(0x8FA9AB), .radius = 62, .depth = 8});
    bubble.cover = PitchCover::Over(body, runner);
    bubble.tail[1] = tail("Pointe", Tail - 14, Color::White);
    bubble.image = Ui::Box(body, "Emote", {.place = Fill(14, 20, 14, 10), .keepAspect = true});
    root.Object().SetActive(false);
    return bubble;
}

void EmoteBubble::Show(std::shared_ptr<const Emotes::EmoteDefinition> shown) {
    emote = std::move(shown);
    elapsed = 0;
    showSeconds = std::max(0.0f, emote->displaySeconds);
    image->SetSprite(emote->FrameAt(0));
    PlaceBubble();
    // Starts at nothing, so no full-size bubble flashes up before OnFrame sets the scale.
    Object().SetLocalScale(0);
    Object().SetActive(true);
}

/// On wide screens beside the scoreboard, where it covers no piece; otherwise below the name and the notices. Both
/// leave the corner free for the menu and the latency badge. The pivot is at the bubble's tail, so that it grows out of
/// it.
void EmoteBubble::PlaceBubble() {
    constexpr float Crest = 606, CrestRadius = 59, CrestHeight = 73, Corner = 300, Inside = 6, Reach = Tail / 2;
    Rect& rect = *Get<Rect>();
    const float outwards = side == 0 ? -1 : 1;
    // The fixed parts add up to 965 and the bubble needs 219, so it goes beside the scoreboard
    // from a parent width of 2368.
    const float room = rect.ParentRect()->Size().x / 2 - Crest - CrestRadius - Corner;
    const bool beside = room >= Width + Reach;
    // Measured from the bubble's inner edge, 460 - 98 = 362 from the centre.
    const float below = std::max(104.0f, NoticeColumn::Here().DepthBeyond(NameX - Width / 2));
    // Side 0 has outwards = -1, so beside the scoreboard its pivot is at x = 1, the edge that
    // faces the centre.
    const Vec2 tip = beside ? Vec2(0.5f - 0.5f * outwards, 0.7f) : Vec2(0.5f, 1);
    const Vec2 mouth =
        beside ? Vec2(outwards * (Crest + CrestRadius + Reach), -CrestHeight) : Vec2(outwards * NameX, -below - Reach);
    rect.Set({{0.5f, 1}, {0.5f, 1}, tip, mouth, {Width, Width}});
    for (Rect* part : {tail[0].Get(), tail[1].Get()})
        part->Set(Around(tip, part->Size(), beside ? Vec2(outwards * Inside, 0) : Vec2(0, -Inside)));
}

void EmoteBubble::OnFrame() {
    if (!emote) return;
    elapsed += Time::RealDelta();
    if (elapsed >= showSeconds + hideDuration) {
        emote = nullptr;
        return Object().SetActive(false);
    }
    PlaceBubble();  // a notice may have appeared
    image->SetSprite(emote->FrameAt(elapsed));
    Object().SetLocalScale(ScaleNow());
    group->SetAlpha(cover->Opacity());
}

// Reaches 0 at showSeconds + hideDuration, the moment at which OnFrame switches the bubble off.
float EmoteBubble::ScaleNow() const {
    if (elapsed < appearDuration) return Pop(elapsed / appearDuration, appearOvershoot);
    return elapsed > showSeconds ? 1 - SmoothStep((elapsed - showSeconds) / hideDuration) : 1;
}

}  // namespace Vorlane::Match::Runtime
