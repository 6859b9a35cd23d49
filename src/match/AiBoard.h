#pragma once
// A flat view of the pitch for the computer's planner and the powers' geometry: x along the pitch, z across it.

#include <cmath>
#include <vector>

#include "match/Pitch.h"

namespace Vorlane::Match {

struct AiPoint {
    float x = 0, z = 0;

    float Length() const { return std::sqrt(x * x + z * z); }
    /// A zero vector becomes +x.
    AiPoint Normalized() const {
        const float length = Length();
        return length > 0.0001f ? AiPoint{x / length, z / length} : AiPoint{1, 0};
    }
    float Dot(AiPoint o) const { return x * o.x + z * o.z; }

    AiPoint operator+(AiPoint o) const { return {x + o.x, z + o.z}; }
    AiPoint operator-(AiPoint o) const { return {x - o.x, z - o.z}; }
    AiPoint operator*(float k) const { return {x * k, z * k}; }
    bool operator==(const AiPoint&) const = default;
};

/// A piece or a fixed obstacle.
struct AiPiece {
    int id = 0;          // obstacles use negative ids of their own
    int slot = 0;        // -1 for an obstacle
    bool bound = false;  // may not shoot this turn
    AiPoint position;
    float radius = 0.5f;
    float speed = 14;  // at full power; 0 for an obstacle
    float braking = 5.5f;
    float mass = 1;
    float strike = 1;  // multiplies the speed that the ball gets
};

/// What the planner knows of the match before a shot.
struct AiBoard {
    std::vector<AiPiece> pieces;  // both sides' and every obstacle
    AiPoint ball;
    AiPoint goal;     // the one to attack
    AiPoint ownGoal;  // the one to defend
    float ballRadius = 0.3f;
    float ballBraking = 4.5f;
    float ballMass = 0.3f;
    float ballMaxSpeed = 25;
    float goalHalfWidth = 1.5f;
    float ownGoalHalfWidth = 1.5f;
    float pitchHalfWidth = Pitch::HalfWidth;
    float minPower = 0.12f;
    float maxPower = 1;
    float skill = 0.7f;  // from 0.6 the search is wider
    int slot = 0;        // the planning side
    float attackWeight = 1;
    float defenseWeight = 1;
    float repositionWeight = 1;  // of moves that leave the ball alone
    float strikeBonus = 0;       // points for striking a ball that has lain untouched for too long
    int variationSeed = 0;       // with `variation`, keeps the computer from playing the same shot every time
    float variation = 0;         // in points of the score
};

}  // namespace Vorlane::Match
