#pragma once
#include "base/Random.h"

namespace Vorlane {

/// Seconds to wait before a retry: random, up to `longest`. When the server restarts, thousands of phones lose their
/// connection in the same second. After equal pauses they would return together, time out together and retry together.
inline float RetryPause(float longest) {
    return Random::Shared().Range(0.0f, longest);
}

}  // namespace Vorlane
