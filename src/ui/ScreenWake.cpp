/*
 * Switches the screen's stay-awake setting on for a hold and afterwards restores what it was.
 */
#include "ui/ScreenWake.h"

#include "engine/Input.h"

namespace Vorlane {
namespace {

bool held = false, awakeBefore = false;

}  // namespace

void ScreenWake::Hold() {
    // A second hold would otherwise remember its own setting as the earlier one.
    if (held) return;
    held = true;
    awakeBefore = Screen::StaysAwake();
    Screen::StayAwake(true);
}

void ScreenWake::Release() {
    if (!held) return;
    held = false;
    Screen::StayAwake(awakeBefore);
}

void ScreenWake::OnApplicationFocus(bool focused, bool wanted) {
    if (focused && wanted)
        Hold();
    else
        Release();
}

}  // namespace Vorlane
