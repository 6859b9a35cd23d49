#include "app/StartUp.h"

#include "app/MatchCommands.h"
#include "app/ScriptDriver.h"
#include "match_scene/DealtCards.h"
#include "match_scene/MatchCompanions.h"
#include "scenes/Scenes.h"

namespace Vorlane {

void StartUp() {
    AddScriptCommands();
    AddMatchCommands();
    Match::Runtime::AddMatchCompanions();
    Match::Runtime::DealtCards::FillServices();
    RegisterScenes();
}

}  // namespace Vorlane
