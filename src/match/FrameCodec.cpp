/*
 * Turns the float frames of a shot into whole-number messages and back. The encoder sends the
 * poses whose rounded position differs from the last one sent, and at intervals all the poses of a
 * frame. The decoder merges what arrives into its list of latest poses and returns that whole
 * list. Both start afresh when the turn or shot number changes, and both check a frame before
 * touching their state, so a refused frame leaves them as they were.
 */
#include "match/FrameCodec.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <utility>

#include "base/Log.h"
#include "match/MatchState.h"

namespace Vorlane::Match {

namespace {

// Far beyond any pitch and any shot, but still safe for the physics of the phone that plays it back.
constexpr int Largest = 1000;
constexpr int HighestPieceId = 255;

// Infinity fails as well as NaN; an empty list passes.
bool IsInRange(std::initializer_list<float> values) {
    return std::ranges::all_of(values, [](float v) { return std::abs(v) <= Largest; });  // never true for NaN
}

bool IsInRange(const TurnFrame& frame) {
    return IsInRange({frame.t}) &&
           std::ranges::all_of(frame.poses,
                               [](const PiecePose& p) {
                                   return IsInRange({p.x, p.y, p.z});
                               }) &&
           std::ranges::all_of(frame.impacts, [](const FrameImpact& h) {
               return IsInRange({h.t, h.px, h.py, h.pz, h.nx, h.ny, h.nz, h.strength});
           });
}

/// Checks the complete groups, each of which begins with a piece's id; an incomplete one at the end is ignored.
bool Plausible(const std::vector<int>& numbers, size_t stride) {
    // With 9 numbers and a stride of 4, `whole` is 8 and the ninth is never looked at. The loops
    // in `Decode` skip the same tail.
    const size_t whole = numbers.size() - numbers.size() % stride;
    for (size_t n = 0; n < whole; ++n) {
        const bool isPieceId = n % stride == 0;
        // The numbers are thousandths, so the limit of 1000 units becomes 1,000,000 here.
        const int least = isPieceId ? -1 : -Largest * 1000;
        const int most = isPieceId ? HighestPieceId : Largest * 1000;
        if (numbers[n] < least || numbers[n] > most) return false;
    }
    return true;
}

bool Plausible(const CompactFrame& frame) {
    return MatchState::IsSideMask(frame.j) && MatchState::IsSideMask(frame.m) && frame.t >= 0 &&
           frame.t <= Largest * 1000 && Plausible(frame.p, FrameDecoder::PieceStride) &&
           Plausible(frame.h, FrameDecoder::ImpactStride);
}

// The order must match `ImpactAt`, the id must come first for `Plausible`, and the count must
// equal `ImpactStride`.
void Append(std::vector<int>& out, const FrameImpact& h) {
    using Q = FrameQuantizer;
    out.insert(out.end(), {h.pieceId, Q::Ms(h.t), Q::Mm(h.px), Q::Mm(h.py), Q::Mm(h.pz), Q::Milli(h.nx), Q::Milli(h.ny),
                           Q::Milli(h.nz), Q::Milli(h.strength), h.involvesBall ? 1 : 0});
}

// Reads ten numbers from `n`, so the caller must have checked that a whole group is left.
FrameImpact ImpactAt(const int* n) {
    using Q = FrameQuantizer;
    return {.pieceId = n[0],
            .t = Q::FromMs(n[1]),
            .px = Q::FromMm(n[2]),
            .py = Q::FromMm(n[3]),
            .pz = Q::FromMm(n[4]),
            .nx = Q::FromMilli(n[5]),
            .ny = Q::FromMilli(n[6]),
            .nz = Q::FromMilli(n[7]),
            .strength = Q::FromMilli(n[8]),
            .involvesBall = n[9] != 0};
}

}  // namespace

std::optional<CompactFrame> FrameEncoder::Encode(const TurnFrame& frame) {
    // The range check also keeps the rounding within an int: 1000 units become 1,000,000. It comes
    // before `count` moves, so a refused frame doesn't use up a keyframe.
    if (!IsInRange(frame)) {
        LogWarning("[FrameEncoder] Image de tour illisible, non envoyée.");
        return {};
    }
    if (frame.turnIndex != turn || frame.shotIndex != shot) {
        turn = frame.turnIndex;
        shot = frame.shotIndex;
        // Zero makes the first frame of a shot a keyframe, which the decoder needs after clearing
        // its own list.
        count = 0;
        sent.clear();
    }
    // Frames 0, 10, 20 and so on of a shot are complete.
    const bool keyframe = count++ % KeyframeEvery == 0;

    CompactFrame out;
    out.r = frame.rockSphere;
    out.b = frame.rockSphereBroken;
    out.j = frame.sanctuaryBrokenMask;
    out.m = frame.moabiTriggeredMask;
    out.i = frame.turnIndex;
    out.s = frame.shotIndex;
    out.t = FrameQuantizer::Ms(frame.t);
    out.k = keyframe ? 1 : 0;
    for (const PiecePose& pose : frame.poses) {
        const std::array mm{FrameQuantizer::Mm(pose.x), FrameQuantizer::Mm(pose.y), FrameQuantizer::Mm(pose.z)};
        // `Changed` must stand first: on a keyframe the `||` would otherwise skip it, and the
        // stored position would go stale. Positions are compared after rounding, so a move from
        // 1.2344 to 1.2341 stays 1234 and isn't sent.
        if (Changed(pose.pieceId, mm) || keyframe) out.p.insert(out.p.end(), {pose.pieceId, mm[0], mm[1], mm[2]});
    }
    for (const FrameImpact& impact : frame.impacts) Append(out.h, impact);
    return out;
}

/// Also stores the new position.
bool FrameEncoder::Changed(int pieceId, const std::array<int, 3>& mm) {
    // A new id is inserted with `mm` itself, so the comparison below finds no difference; `isNew`
    // is what reports it.
    const auto [last, isNew] = sent.try_emplace(pieceId, mm);
    return std::exchange(last->second, mm) != mm || isNew;
}

std::optional<TurnFrame> FrameDecoder::Decode(const CompactFrame& frame) {
    if (!Plausible(frame)) {
        LogWarning("[FrameDecoder] Image de tour illisible, ignorée.");
        return {};
    }
    if (frame.i != turn || frame.s != shot) {
        turn = frame.i;
        shot = frame.s;
        latest.clear();
    }
    for (size_t n = 0; n + PieceStride <= frame.p.size(); n += PieceStride) {
        const int* pose = &frame.p[n];
        UpdatePose({pose[0], FrameQuantizer::FromMm(pose[1]), FrameQuantizer::FromMm(pose[2]),
                    FrameQuantizer::FromMm(pose[3])});
    }

    TurnFrame out;
    out.moabiTriggeredMask = frame.m;
    out.rockSphere = frame.r;
    out.rockSphereBroken = frame.b;
    out.sanctuaryBrokenMask = frame.j;
    out.shotIndex = frame.s;
    out.turnIndex = frame.i;
    out.t = FrameQuantizer::FromMs(frame.t);
    // Includes pieces that this message left out, at their last known place. Keyframes get no
    // special treatment: they overwrite poses like any other frame.
    out.poses = latest;
    for (size_t n = 0; n + ImpactStride <= frame.h.size(); n += ImpactStride)
        out.impacts.push_back(ImpactAt(&frame.h[n]));
    return out;
}

// Pieces keep the order in which they first appeared in the shot.
void FrameDecoder::UpdatePose(const PiecePose& pose) {
    const auto last = std::ranges::find(latest, pose.pieceId, &PiecePose::pieceId);
    if (last == latest.end())
        latest.push_back(pose);
    else
        *last = pose;
}

}  // namespace Vorlane::Match
