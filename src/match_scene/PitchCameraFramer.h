#pragma once
// Keeps the whole pitch in sight on every screen: it widens the view of the camera on the same object, but never moves
// it.

#include <optional>
#include <string>
#include <vector>

#include "engine/Renderers.h"
#include "match/Pitch.h"

namespace Vorlane::Match::Runtime {

class PitchCameraFramer : public Component {
public:
    // The smallest view; a value of 0 or less is taken from the camera.
    float baseOrthographicSize = 7;              // half the view's height, in units
    float baseFieldOfView = 0;                   // vertical, in degrees
    bool measurePitch = true;                    // by its borders and goals; otherwise the two lengths below count
    std::vector<Ref<Renderer>> framingGeometry;  // must stay in sight, too
    std::string borderTag = "Border";
    float pitchHalfLength = Pitch::HalfLength, pitchHalfWidth = Pitch::HalfWidth;
    float margin = 1;
    bool enforceFraming = true;  // whenever the screen or the camera changed

    /// Call it after the camera's viewport was changed.
    void FrameNow();

private:
    struct View {  // what the last framing depended on, and gave
        float aspect = -1, applied = -1;
        bool orthographic = false;
        uint32_t transform = 0;
    };

    void OnCreated() override;
    void OnEnabled() override { last.aspect = -1; }
    void OnLateFrame() override;

    void AdoptMissingBases();
    void Frame(float aspect);
    std::vector<Bounds> MeasuredBoxes() const;
    std::vector<Bounds> FramingBoxes();
    std::optional<float> NeededView(const std::vector<Bounds>& boxes, float aspect);
    void WarnOfCornerBehind();
    float& AppliedValue() const;

    Ref<Camera> camera;
    View last;
    bool warnedBehind = false, warnedNoPitch = false;
};

}  // namespace Vorlane::Match::Runtime
