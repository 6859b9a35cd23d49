#pragma once
// A coroutine that a component runs over several frames. A method that returns a Routine starts at once, and ends when
// its component is destroyed or its object is switched off.
//
//     Routine FoulBanner::Show(std::string text) {          // by value: the caller may be gone
//         label->SetText(text);
//         co_await Animate(0.25f, [this](float k) { group->SetAlpha(k); });  // real time; k runs from 0 to 1
//         co_await RealSeconds(1.2f);
//     }
//     running = Show("FAUTE");   …   running.Stop();
//
// Waits: NextFrame() · Seconds(s) (scaled) · RealSeconds(s) · Until(condition) · another Routine · a Task ·
// a SceneLoad · Animate(seconds, step) · AnimateScaled(seconds, step). A thrown exception is logged and ends it.
#include "engine/RoutineDetail.h"
