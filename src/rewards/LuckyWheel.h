#pragma once
#include <array>
#include <string>

#include "engine/Routine.h"
#include "engine/ui/Ui.h"
#include "player/LuckyWheelService.h"

namespace Vorlane {

class LuckyWheelSector;
class Sparks;

/// The wheel. It can start turning before the result is known; once Land() is called, it slows down evenly and stops
/// exactly on the sector.
class LuckyWheel : public Component {
public:
    static LuckyWheel& Add(Component& parent, Place place);
    /// The picture of a sector's prize, which doesn't depend on the server's texts.
    static std::shared_ptr<Sprite> PictureOf(int segment);

    void Write(int segment, const std::string& amount);
    void Rest(int segment);
    void Turn();
    Routine Land(int segment);
    Routine Stop();  // stops anywhere, for a spin that failed
    Routine Celebrate(int segment);

    /// Degrees, clockwise, from the wheel's current angle to a sector: 0 to below 360.
    static float WayTo(int segment, float angle);

private:
    static constexpr float FullSpeed = 720;  // degrees a second

    void Build();
    void AddPrize(int segment);
    void OnFrame() override;
    void SetAngle(float degrees);
    void Tick();
    void Turn(float step);
    void BeginLanding();
    void Land(float step);

    Ref<Rect> face, pointer;
    Ref<LuckyWheelSector> rim;
    Ref<Sparks> sparks;
    struct Prize {
        Ref<Rect> place;
        Ref<Label> amount;
    };
    std::array<Prize, LuckyWheelService::Sectors> prizes;
    enum class Motion { None, Turning, Landing, Stopping } motion = Motion::None;
    int target = -1;                                   // -1: result not known yet
    float angle = 0, speed = 0, tip = 0;               // `tip`: how far the pointer is pushed aside, 0 to 1
    float from = 0, way = 0, seconds = 0, passed = 0;  // landing: start, degrees to go, duration, time passed
};

}  // namespace Vorlane
