#pragma once
#include <array>
#include <string>

#include "engine/Routine.h"
#include "engine/ui/Ui.h"
#include "player/LuckyWheelService.h"

namespace Vorlane {

class LuckyWheelSector;
class Sparks;

/// The wheel itself. It may turn before anybody knows where it will stop; from whatever speed it has then, it slows
/// down evenly and ends exactly on its sector.
class LuckyWheel : public Component {
public:
    static LuckyWheel& Add(Component& parent, Place place);
    /// What a sector wins, whatever the server calls it.
    static std::shared_ptr<Sprite> PictureOf(int segment);

    void Write(int segment, const std::string& amount);
    void Rest(int segment);
    void Turn();
    Routine Land(int segment);
    Routine Stop();  // anywhere: there was no spin
    Routine Celebrate(int segment);

    /// The way still to go, clockwise, from one angle of the wheel to a sector: 0 to below 360.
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
    int target = -1;                                   // -1: nobody knows yet
    float angle = 0, speed = 0, tip = 0;               // `tip` is how far the pointer was pushed aside
    float from = 0, way = 0, seconds = 0, passed = 0;  // of the landing
};

}  // namespace Vorlane
