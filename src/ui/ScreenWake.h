#pragma once

namespace Vorlane {

/// Keeps the screen on without touches, as during the opponent's turn. Holds aren't counted: one Release() ends them
/// all.
class ScreenWake {
public:
    static void Hold();
    static void Release();
    static void OnApplicationFocus(bool focused, bool wanted);
};

}  // namespace Vorlane
