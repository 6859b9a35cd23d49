#pragma once
// All touches and keys enter the game here, whether from the window, the script driver or a test. The game sees them
// from its next frame on.

#include "engine/Input.h"
#include "engine/TextInput.h"

namespace Vorlane::InputSource {

/// Passes on the window's events since the last call. False when the game must quit.
bool PollWindow();

void Touch(int finger, TouchPhase phase, Vec2 pixels, bool mouse = false);
void MouseMoved(Vec2 pixels);
void Wheel(float steps);
void Back();
void Key(Keystroke stroke);
void Focus(bool focused);  // lost: touches are cancelled, preferences written
/// Simulates a soft keyboard that covers this share of the screen's height while a text is being typed. 0: the phone's
/// own.
void SoftKeyboard(float share);

}  // namespace Vorlane::InputSource
