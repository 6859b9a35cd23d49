/*
 * Reports the exception being handled, so call it inside a catch block.
 */
#include "base/Event.h"

#include "base/Failure.h"

namespace Vorlane {

void EventDetail::LogFailure() {
    ReportFailure("Event", std::current_exception());
}

}  // namespace Vorlane
