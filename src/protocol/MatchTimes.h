#pragma once

namespace Vorlane {

/// Times on which phones and server have to agree, in seconds.
struct MatchTimes {
    // Getting into a match.
    static constexpr int ChallengeLife = 80;  // in which a challenge can be accepted
    static constexpr float Join = 8;       // for the other player to join, or for a disconnected challenger to return
    static constexpr float Loading = 40;   // then the server cancels a match that a phone hasn't loaded
    static constexpr float FirstTurn = 3;  // after the lineups: the phones open their curtain meanwhile

    // A shot. The phone whose side plays stops it after `LongestShot`. If its result doesn't arrive in time, the server
    // asks the other phone to finish the shot.
    static constexpr float LongestShot = 8;
    static constexpr float ResultTimeout = 12;
    static constexpr float OtherPhoneTimeout = 10;
    static_assert(ResultTimeout > LongestShot && OtherPhoneTimeout > LongestShot);

    // Frames of a shot, from phone to phone. The server drops those above the limit.
    static constexpr double FrameInterval = 0.1;
    static constexpr float MostFramesPerSecond = 12;
    static_assert(MostFramesPerSecond * FrameInterval > 1);

    // The connection.
    static constexpr double PingInterval = 2;
    static constexpr float LongestSilence = 8;   // without any message: the connection counts as lost on both ends
    static constexpr float ReconnectGrace = 30;  // by default; then an absent side loses (later against the computer)
    static_assert(LongestSilence > 2 * PingInterval);

    static constexpr float HalfTime = 5;  // pause between the halves
};

}  // namespace Vorlane
