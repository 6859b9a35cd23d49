/*
 * Registers the script command `open`, which refuses a window name that doesn't exist and
 * otherwise opens the window, with the optional second word or an empty text.
 */
#include "app/WindowCommands.h"

#include "app/ScriptDriver.h"
#include "ui/Window.h"

namespace Vorlane {
namespace {

using Arguments = ScriptDriver::Arguments;

void Open(const Arguments& words) {
    if (!Windows::Exists(words[0])) throw ScriptDriver::Failure("no window is called " + words[0]);
    Windows::Open(words[0], words.size() > 1 ? words[1] : "");
}

}  // namespace

void AddWindowCommands() {
    ScriptDriver::Register("open", "WINDOW | WINDOW ABOUT", [](ScriptDriver&, const Arguments& words) { Open(words); });
}

}  // namespace Vorlane
