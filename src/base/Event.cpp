#include "base/Event.h"

#include <string>

#include "base/Log.h"

namespace Vorlane {

void EventDetail::LogFailure() {
    try {
        throw;
    } catch (const std::exception& failure) {
        LogError(std::string("[Event] a handler failed: ") + failure.what());
    } catch (...) {
        LogError("[Event] a handler failed");
    }
}

}  // namespace Vorlane
