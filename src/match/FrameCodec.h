#pragma once
// Encodes the frames of a running shot for the other phone: whole numbers only, and between two complete frames only
// the pieces that moved. Both ends keep state within one shot, so frames must arrive in order.

#include <array>
#include <limits>
#include <map>
#include <optional>
#include <vector>

#include "base/Json.h"
#include "base/Math.h"
#include "match/TurnFrame.h"

namespace Vorlane::Match {

/// A TurnFrame on the wire.
struct CompactFrame {
    bool r = false;      // rock sphere
    bool b = false;      // rock sphere broken
    int j = 0;           // broken sanctuaries
    int m = 0;           // fired walls
    int i = 0;           // turn
    int s = 0;           // shot
    int t = 0;           // ms
    int k = 0;           // 1 when every piece is in it
    std::vector<int> p;  // id, x, y, z in mm
    std::vector<int> h;  // id, ms, point in mm, normal and strength in thousandths, 1 with the ball

    bool operator==(const CompactFrame&) const = default;
    VORLANE_RECORD(r, b, j, m, i, s, t, k, p, h)
};

/// Thousandths, rounded half to even: millimetres, milliseconds, and shares.
struct FrameQuantizer {
    static int Milli(float value) { return RoundHalfEven(double(value) * 1000); }
    static int Mm(float units) { return Milli(units); }
    static int Ms(float seconds) { return Milli(seconds); }
    static float FromMilli(int thousandths) { return float(thousandths) / 1000; }
    static float FromMm(int mm) { return FromMilli(mm); }
    static float FromMs(int ms) { return FromMilli(ms); }
};

class FrameEncoder {
public:
    static constexpr int KeyframeEvery = 10;

    /// None if a value is out of range or not a number.
    std::optional<CompactFrame> Encode(const TurnFrame& frame);

private:
    bool Changed(int pieceId, const std::array<int, 3>& mm);

    std::map<int, std::array<int, 3>> sent;  // each piece's last position, in mm
    int turn = std::numeric_limits<int>::min(), shot = std::numeric_limits<int>::min();
    int count = 0;
};

class FrameDecoder {
public:
    static constexpr int PieceStride = 4, ImpactStride = 10;

    /// Has every piece known of the shot, not only those that moved. None for an implausible frame.
    std::optional<TurnFrame> Decode(const CompactFrame& frame);

private:
    void UpdatePose(const PiecePose& pose);

    std::vector<PiecePose> latest;
    int turn = std::numeric_limits<int>::min(), shot = std::numeric_limits<int>::min();
};

}  // namespace Vorlane::Match
