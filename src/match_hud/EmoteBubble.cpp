#include "match_hud/EmoteBubble.h"

#include <algorithm>

#include "engine/Time.h"
#include "ui/GameUi.h"

namespace Vorlane::Match::Runtime {

EmoteBubble& EmoteBubble::Build(Component& parent, Vec2 mouth) {
    constexpr float Width = 196, Tail = 46;
    Place place = At(Anchor::Top, {Width, Width}, mouth - Vec2(0, Tail / 2));
    Rect& root = Ui::Group(parent, "Bulle", place);
    const auto tail = [&](const char* name, float size, Color color) {
        Image& tip = Ui::Box(root, name, {.place = Around({0.5f, 1}, {size, size}, {0, -6}), .color = color});
        tip.Object().SetLocalRotation(Euler(0, 0, 45));
    };
    tail("Bord de pointe", Tail, GameUi::Line);
    Plate& body = GameUi::Panel(
        root, "Corps", Fill(),
        {.top = Color::White, .bottom = Color::Hex(0xDDEBEA), .edge = Color::Hex(0x8FA9AB), .radius = 62, .depth = 8});
    tail("Pointe", Tail - 14, Color::White);
    auto& bubble = root.AddSibling<EmoteBubble>();
    bubble.image = Ui::Box(body, "Emote", {.place = Fill(14, 20, 14, 10), .keepAspect = true});
    root.Object().SetActive(false);
    return bubble;
}

void EmoteBubble::Show(std::shared_ptr<const Emotes::EmoteDefinition> shown) {
    emote = std::move(shown);
    elapsed = 0;
    showSeconds = std::max(0.0f, emote->displaySeconds);
    image->SetSprite(emote->FrameAt(0));
    Object().SetLocalScale(0);
    Object().SetActive(true);
}

void EmoteBubble::OnFrame() {
    if (!emote) return;
    elapsed += Time::RealDelta();
    if (elapsed >= showSeconds + hideDuration) {
        emote = nullptr;
        return Object().SetActive(false);
    }
    image->SetSprite(emote->FrameAt(elapsed));
    Object().SetLocalScale(ScaleNow());
}

float EmoteBubble::ScaleNow() const {
    constexpr float Rise = 0.6f;  // of the time that it takes to appear
    if (elapsed < appearDuration) {
        const float share = elapsed / appearDuration;
        if (share < Rise) return appearOvershoot * SmoothStep(share / Rise);
        return Lerp(appearOvershoot, 1.0f, SmoothStep((share - Rise) / (1 - Rise)));
    }
    return elapsed > showSeconds ? 1 - SmoothStep((elapsed - showSeconds) / hideDuration) : 1;
}

}  // namespace Vorlane::Match::Runtime
