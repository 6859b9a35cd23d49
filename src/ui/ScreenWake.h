#pragma once

namespace Vorlane {

/// Keeps the screen lit while nobody touches it, as when the opponent thinks. One switch for the whole game: the first
/// release ends it for everybody.
class ScreenWake {
public:
    static void Hold();
    static void Release();
    static void OnApplicationFocus(bool focused, bool wanted);
};

}  // namespace Vorlane
