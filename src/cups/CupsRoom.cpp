/*
 * Binds window classes to the names that Windows::Open takes, so renaming one also means changing
 * its callers, such as CupWindow.
 */
#include "cups/CupsRoom.h"

#include "cups/CupBracketWindow.h"
#include "cups/CupFormationWindow.h"
#include "cups/CupWindow.h"
#include "cups/TournamentWindow.h"

namespace Vorlane {

void RegisterCupWindows() {
    Windows::Register<TournamentWindow>("tournaments");
    Windows::Register<CupWindow>("cup");
    Windows::Register<CupBracketWindow>("cup_bracket");
    Windows::Register<CupFormationWindow>("cup_formation");
}

}  // namespace Vorlane
