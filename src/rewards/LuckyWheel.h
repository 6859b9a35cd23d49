#pragma once
#include <array>
#include <string>

#include "engine/Routine.h"
#include "engine/ui/Ui.h"
#include "player/LuckyWheelService.h"

namespace Vorlane {

class LuckyWheelSector;
class Sparks;

/// The wheel. It can start spinning before the result is known. LandOn() slows it down evenly, so that it stops exactly
/// on the sector.
class LuckyWheel : public Component {
public:
    static LuckyWheel& Add(Component& parent, Place place);

    void ShowPrizes();
    void PointAt(int segment);  // at once, without animation
    void StartSpinning();
    Routine LandOn(int segment);
    Routine StopSpinning();  // stops anywhere, for a spin that failed
    Routine Celebrate(int segment);

private:
    static constexpr float FullSpeed = 720;  // degrees a second

    void Build();
    void AddPrize(int segment);
    void OnFrame() override;
    void SetAngle(float degrees);
    void Tick();
    void UpdateSpin(float step);
    void StartLanding();
    void UpdateLanding(float step);

    Ref<Rect> face, pointer;
    Ref<LuckyWheelSector> rim;
    Ref<Sparks> sparks;
    struct Prize {
        Ref<Rect> place, picture;
        Ref<Label> number;
    };
    std::array<Prize, LuckyWheelService::Sectors> prizes;
    enum class Motion { None, Spinning, Landing, Stopping } motion = Motion::None;
    int target = -1;             // -1: result not known yet
    float angle = 0, speed = 0;  // degrees, clockwise
    float pointerTilt = 0;       // how far a passing sector has pushed the pointer aside, 0 to 1
    struct {
        float from = 0, degrees = 0, seconds = 0, elapsed = 0;
    } landing;
};

}  // namespace Vorlane
