#pragma once
#include <vector>

#include "match/PiecePose.h"

namespace Vorlane::Match {

/// One contact while a shot resolves.
struct FrameImpact {
    int pieceId = 0;
    float t = 0;  // seconds since the shot began
    float px = 0, py = 0, pz = 0;
    float nx = 0, ny = 0, nz = 0;
    float strength = 0;
    bool involvesBall = false;
    bool involvesScenery = false;  // known on the shooting phone only

    bool operator==(const FrameImpact&) const = default;
};

/// One frame of a running shot, for the other phone to play back.
struct TurnFrame {
    int moabiTriggeredMask = 0;  // bit s: side s's wall fired
    bool rockSphere = false;     // the ball is wrapped in rock
    bool rockSphereBroken = false;
    int sanctuaryBrokenMask = 0;  // bit s: side s's shield broke
    int shotIndex = 0;
    int turnIndex = 0;
    float t = 0;  // seconds since the shot began
    std::vector<PiecePose> poses;
    std::vector<FrameImpact> impacts;

    bool operator==(const TurnFrame&) const = default;
};

}  // namespace Vorlane::Match
