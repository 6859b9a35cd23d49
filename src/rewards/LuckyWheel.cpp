/*
 * Builds the prize wheel out of drawn shapes and turns it until the wanted sector stands under the
 * fixed pointer. StartSpinning(), LandOn() and StopSpinning() set the motion, OnFrame() carries it
 * out frame by frame, and the last two wait until it is None again. Each turn goes through
 * SetAngle(), which also sets off the tick, the pointer's swing and the change of lamps. Build()
 * leaves the prizes blank until ShowPrizes() fills them in.
 */
#include "rewards/LuckyWheel.h"

#include <algorithm>
#include <cmath>

#include "engine/Time.h"
#include "rewards/LuckyWheelSector.h"
#include "rewards/SectorPrize.h"
#include "ui/GameUi.h"
#include "ui/MotionAndSound.h"
#include "ui/Sparks.h"

namespace Vorlane {
namespace {

// SectorAngle is 360 / 8 and has to fit LuckyWheelService::Sectors. LuckyWheelSector draws with
// its own 45 and 22.5, so another number of sectors means changing both.
constexpr float SectorAngle = 45, PointerSwing = 12;  // degrees

/// Degrees that a wheel at `angle` must turn clockwise to reach the sector: 0 to below 360.
float DegreesTo(int segment, float angle) {
    // The angle falls as the wheel turns clockwise, and sector n is at the top at 45 * n. From
    // angle 0 to sector 2, fmod gives -90, so the way is 270 degrees: the wheel ends at -270,
    // which looks like 90.
    const float degrees = std::fmod(angle - SectorAngle * float(segment), 360.0f);
    return degrees < 0 ? degrees + 360 : degrees;
}

Color ToneOf(int segment) {
    if (segment == LuckyWheelService::Sectors - 1) return Color::Hex(0xFFB53A);
    return segment % 2 ? Color::Hex(0x22A598) : Color::Hex(0x7136C4);
}

LuckyWheelSector& AddShape(Component& parent, const char* name, Place place, LuckyWheelSector::Shape shape) {
    auto& sector = Ui::Group(parent, name, place).AddSibling<LuckyWheelSector>();
    sector.shape = shape;
    sector.SetCatchesTouches(false);
    return sector;
}

}  // namespace

// --- layout ---

LuckyWheel& LuckyWheel::Add(Component& parent, Place place) {
    auto& wheel = Ui::Group(parent, "Roue", place).AddSibling<LuckyWheel>();
    wheel.Build();
    return wheel;
}

void LuckyWheel::Build() {
    // Needs the size of the placed group. Parts added later cover earlier ones: the face reaches 2
    // units under the rim, which hides its outer edge.
    const float size = Get<Rect>()->Size().x, rimWidth = size / 2 * LuckyWheelSector::RimShare;
    Ui::Box(*this, "Ombre",
            {.place = Fill(-70, -110, -70, -50), .color = Color(0, 0, 0, 0.55f), .sprite = Ui::SoftGlow()});
    Ui::Box(*this, "Fond", {.place = Fill(6), .color = GameUi::Line, .sprite = Ui::Disc()});
    face = Ui::Group(*this, "Roue animée", Fill(rimWidth - 2));
    for (int i = 0; i < LuckyWheelService::Sectors; ++i) {
        auto& sector = AddShape(*face, "Secteur", Fill(), LuckyWheelSector::Shape::Sector);
        sector.segment = i;
        sector.SetColor(ToneOf(i));
    }
    for (int i = 0; i < LuckyWheelService::Sectors; ++i) AddPrize(i);
    rim = AddShape(*this, "Couronne", Fill(), LuckyWheelSector::Shape::Rim);

    const auto disc = [&](const char* name, float wide, Color color) {
        Ui::Box(*this, name, {.place = At(Anchor::Centre, Vec2(wide)), .color = color, .sprite = Ui::Disc()});
    };
    disc("Moyeu", 146, GameUi::Line);
    disc("Or", 130, Color::Hex(0xFFC53D));
    disc("Creux", 94, Color::Hex(0xB95F1A));
    disc("Cuivre", 84, Color::Hex(0xFF9F43));
    for (auto [wide, color] : {std::pair{50.0f, GameUi::Line}, {36.0f, Color::Hex(0x45DCCB)}})
        Ui::Box(*this, "Gemme", {.place = At(Anchor::Centre, Vec2(wide)), .color = color})
            .Object()
            .SetLocalRotation(Euler(0, 0, 45));
    pointer = AddShape(*this, "Pointe fixe", Place{{0.5f, 1}, {0.5f, 1}, {0.5f, 0.9f}, {0, 48}, {118, 138}},
                       LuckyWheelSector::Shape::Pointer)
                  .GetRect();
    // 0.27 of the size is where the prize at the top has its centre: 0.62 of the face's radius,
    // itself about 0.435 of the size.
    sparks = Ui::Group(*this, "Eclats", At(Anchor::Centre, Vec2(size), {0, 0.27f * size})).AddSibling<Sparks>();
}

void LuckyWheel::AddPrize(int segment) {
    const float reach = 0.62f * face->Size().x / 2, turn = (90 - SectorAngle * float(segment)) * DegToRad;
    Rect& place = Ui::Group(*face, "Lot " + std::to_string(segment),
                            At(Anchor::Centre, {170, 170}, reach * Vec2(std::cos(turn), std::sin(turn))));
    prizes[size_t(segment)] = {
        place, Ui::Group(place, "Illustration du lot", At(Anchor::Top, {98, 98})),
        GameUi::Title(place, "Montant", {.size = 56, .smallest = 40, .place = At(Anchor::Bottom, {120, 66}, {0, 4})})};
}

void LuckyWheel::ShowPrizes() {
    for (int i = 0; i < LuckyWheelService::Sectors; ++i) {
        const SectorPrize prize = SectorPrize::Of(i);
        prize.ShowPicture(*prizes[size_t(i)].picture);
        prizes[size_t(i)].number->SetText(prize.number);
    }
}

// --- animation ---

/// Prizes are turned back, so that they stay upright and readable.
void LuckyWheel::SetAngle(float degrees) {
    // Numbers the sectors by their borders, which pass the pointer at 22.5, 67.5 and so on. Going
    // from 23 to 22 degrees changes the result from 1 to 0 and ticks. A frame that crosses several
    // borders ticks once. PointAt() sets motion to None first and so stays silent.
    const auto border = [](float at) { return std::floor((at + SectorAngle / 2) / SectorAngle); };
    if (motion != Motion::None && border(degrees) != border(angle)) Tick();
    angle = degrees;
    face->Object().SetLocalRotation(Euler(0, 0, angle));
    for (const Prize& prize : prizes) prize.place->Object().SetLocalRotation(Euler(0, 0, -angle));
}

void LuckyWheel::Tick() {
    PlaySound("wheel_tick", 0.9f + 0.25f * speed / FullSpeed);
    pointerTilt = 1;
    rim->SwapLamps();
}

void LuckyWheel::OnFrame() {
    const float step = Time::RealDelta();
    // Comes before the switch, because the pointer still has to swing back, within 1/7 second,
    // after the wheel has stopped.
    if (pointerTilt > 0) {
        pointerTilt = ReducedMotion() ? 0 : std::max(0.0f, pointerTilt - 7 * step);
        pointer->Object().SetLocalRotation(Euler(0, 0, PointerSwing * pointerTilt));
    }
    switch (motion) {
        case Motion::None: return;
        case Motion::Spinning: return UpdateSpin(step);
        case Motion::Landing: return UpdateLanding(step);
        case Motion::Stopping: break;
    }
    speed = std::max(0.0f, speed - 1600 * step);
    SetAngle(angle - speed * step);
    if (speed == 0) motion = Motion::None;
}

void LuckyWheel::UpdateSpin(float step) {
    constexpr float gain = 1100;  // degrees per second squared
    // Full speed takes about 0.65 seconds to reach. std::min then returns FullSpeed itself, so the
    // exact comparison below holds. With reduced motion the wheel stands still until the target is
    // known.
    speed = ReducedMotion() ? 0 : std::min(FullSpeed, speed + gain * step);
    SetAngle(angle - speed * step);
    if (target >= 0 && (ReducedMotion() || speed == FullSpeed)) StartLanding();
}

/// The landing slows down evenly, so it starts at twice its mean speed. The duration is chosen so that this equals
/// FullSpeed.
void LuckyWheel::StartLanding() {
    motion = Motion::Landing;
    // Three extra turns make 1080 to below 1440 degrees, thus 3 to below 4 seconds: 1350 degrees
    // take 2 * 1350 / 720 = 3.75 seconds. Assigning the whole struct also sets elapsed back to 0.
    const float degrees = DegreesTo(target, angle) + (ReducedMotion() ? 0 : 3 * 360);
    landing = {.from = angle, .degrees = degrees, .seconds = ReducedMotion() ? 0.6f : 2 * degrees / FullSpeed};
}

void LuckyWheel::UpdateLanding(float step) {
    landing.elapsed += step;
    const float left = std::max(0.0f, 1 - landing.elapsed / landing.seconds);
    speed = FullSpeed * left;
    // The slope of this curve is FullSpeed * left, so the landing joins the spin without a jump in
    // speed. After half the time, three quarters of the way are done.
    SetAngle(landing.from - landing.degrees * (1 - left * left));
    // Replaces the accumulated angle by the sector's exact one and ends the motion, which LandOn()
    // waits for.
    if (left == 0) PointAt(target);
}

void LuckyWheel::PointAt(int segment) {
    motion = Motion::None;
    speed = 0;
    SetAngle(SectorAngle * float(segment));
}

void LuckyWheel::StartSpinning() {
    motion = Motion::Spinning;
    target = -1;
}

Routine LuckyWheel::LandOn(int segment) {
    motion = Motion::Spinning;
    target = segment;
    co_await Until([this] { return motion == Motion::None; });
}

Routine LuckyWheel::StopSpinning() {
    motion = Motion::Stopping;
    co_await Until([this] { return motion == Motion::None; });
}

Routine LuckyWheel::Celebrate(int segment) {
    sparks->Burst(90, GameUi::Gold, 2200);
    const Ref<Rect> won = prizes[size_t(segment)].place;
    // The first round grows the prize from 0.8 to 1.3, the other three swell it to 1.45 and back.
    // Four swaps leave the lamps as they were. Reduced motion keeps only the closing step from 1.3
    // to 1.
    for (int swap = 0; swap < 4 && !ReducedMotion(); ++swap) {
        rim->SwapLamps();
        co_await Animate(0.16f, [won, swap](float k) {
            const float scale = 1.3f + (swap == 0 ? 0.5f * (k - 1) : 0.15f * std::sin(Pi * k));
            won->Object().SetLocalScale({scale, scale, 1});
        });
    }
    co_await Animate(0.2f, [won](float k) {
        const float scale = 1.3f - 0.3f * k;
        won->Object().SetLocalScale({scale, scale, 1});
    });
}

}  // namespace Vorlane
