/*
 * Registers the local match window under the name that opens it.
 */
#include "home/Home.h"

#include "home/LocalMatchWindow.h"

namespace Vorlane {

void RegisterHomeWindows() {
    Windows::Register<LocalMatchWindow>("local");
}

}  // namespace Vorlane
