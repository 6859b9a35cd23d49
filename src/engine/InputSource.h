#pragma once
// Where fingers and keys come from. The window's events, the script driver and tests all go through here, so a played
// game can't tell them apart. What comes in is seen by the game from its next frame on.

#include "engine/Input.h"
#include "engine/TextInput.h"

namespace Vorlane::InputSource {

/// Everything that the window reported since the last call. False when the player closed it.
bool PollWindow();

void Touch(int finger, TouchPhase phase, Vec2 pixels, bool mouse = false);
void MouseMoved(Vec2 pixels);
void Wheel(float steps);
void Back();
void Key(Keystroke stroke);
void Focus(bool focused);      // lost: touches are cancelled, preferences written
/// In place of the phone's own: covers that share of the screen's height while something is written. 0: none.
void SoftKeyboard(float share);

}  // namespace Vorlane::InputSource
