/*
 * Throws coloured pieces over a window and lets its banner swell once. Play adds a layer to the
 * stage, puts the component on it and throws all pieces at once. From then on OnFrame moves them
 * through Fall and finally destroys the layer, so the caller has nothing to clean up.
 */
#include "match_hud/VictoryCelebration.h"

#include <algorithm>
#include <cmath>

#include "base/Random.h"
#include "engine/Time.h"

namespace Vorlane::Match::Runtime {

namespace {

constexpr int Pieces = 90;
constexpr float Duration = 4.5f, FadeSeconds = 1, SwellSeconds = 0.6f;
constexpr Color Colors[]{
    {0.96f, 0.78f, 0.44f}, {0.61f, 0.78f, 0.35f}, {1, 1, 1}, {0.35f, 0.65f, 0.95f}, {0.95f, 0.45f, 0.35f}};

}  // namespace

VictoryCelebration& VictoryCelebration::Play(Rect& stage, Rect* banner) {
    Rect& layer = Ui::Group(stage, "Confettis");
    layer.Object().SetSiblingIndex(std::min(1, layer.Object().SiblingIndex()));  // above the veil, below the content
    auto& celebration = layer.AddSibling<VictoryCelebration>();
    celebration.banner = banner;
    const Vec2 size = layer.Size();
    for (int i = 0; i < Pieces; ++i) celebration.Throw(size);
    return celebration;
}

/// Starts all pieces above or near the upper edge.
void VictoryCelebration::Throw(Vec2 stage) {
    Random& random = Random::Shared();
    const float unit = std::max(20.0f, stage.x * 0.012f);
    const Vec2 size{unit * random.Range(0.6f, 1.2f), unit * random.Range(1.2f, 2.2f)};
    // Measured from the centre: 0.5 is the upper edge, so pieces start there or up to 0.6 stage
    // heights above it.
    const Vec2 from{stage.x * random.Range(-0.5f, 0.5f), stage.y * random.Range(0.5f, 1.1f)};
    Image& image =
        Ui::Box(*this, "Confetti",
                {.place = At(Anchor::Centre, size, from), .color = Colors[random.Range(0, std::size(Colors))]});
    image.Object().SetLocalRotation(Euler(0, 0, random.Range(0.0f, 360.0f)));
    const Vec2 velocity{random.Range(-40.0f, 40.0f), random.Range(-520.0f, -260.0f)};
    confetti.push_back(
        {image, velocity, random.Range(-220.0f, 220.0f), random.Range(40.0f, 120.0f), random.Range(0.0f, 2 * Pi)});
}

void VictoryCelebration::OnFrame() {
    elapsed += Time::RealDelta();
    // Half a sine wave: the scale peaks at 1.12 after 0.3 s and is back at exactly 1 from 0.6 s
    // on.
    const float swell = elapsed < SwellSeconds ? 0.12f * std::sin(Pi * elapsed / SwellSeconds) : 0;
    if (banner) banner->Object().SetLocalScale(1 + swell);
    bool falling = false;
    // No short-circuit here: Fall also moves the piece, so it must run for each one.
    for (Confetti& piece : confetti) falling |= Fall(piece);
    if (!falling || elapsed > Duration) Object().Destroy();
}

bool VictoryCelebration::Fall(Confetti& piece) {
    const float seconds = Time::RealDelta();
    Rect& rect = piece.image->GetRect();
    const Vec2 sway{piece.sway * std::sin(piece.phase + 2.2f * elapsed), 0};
    rect.SetPosition(rect.Where().position + (piece.velocity + sway) * seconds);
    rect.Object().SetLocalRotation(rect.Object().LocalRotation() * Euler(0, 0, piece.spin * seconds));
    // Opaque until 3.5 s, half faded at 4 s, gone at 4.5 s.
    piece.image->SetAlpha(Clamp01((Duration - elapsed) / FadeSeconds));
    return rect.Where().position.y > -0.6f * Get<Rect>()->Size().y;
}

}  // namespace Vorlane::Match::Runtime
