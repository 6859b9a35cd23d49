#include "app/StartUp.h"

#include "app/ScriptDriver.h"
#include "match_scene/MatchCompanions.h"
#include "match_scene/MatchScript.h"
#include "scenes/Scenes.h"

namespace Vorlane {

namespace {

using Match::Runtime::MatchScript;

void Flick(ScriptDriver& driver, const ScriptDriver::Arguments& words) {
    float n[4];
    for (int i = 0; i < 4; ++i) n[i] = ScriptDriver::Number(words[size_t(i)]);
    const auto drag = MatchScript::Flick(int(n[0]), n[1], n[2], n[3]);
    if (!drag) throw ScriptDriver::Failure("no piece " + words[0] + " to flick that way");
    constexpr float FingerTime = 0.3f;
    driver.Drag(drag->from, drag->to, FingerTime);
}

void WriteMatchState(ScriptDriver&, const ScriptDriver::Arguments& words) {
    ScriptDriver::Write(words[0], MatchScript::DescribeMatch() + "\n");
}

}  // namespace

void StartUp() {
    AddScriptCommands();
    ScriptDriver::Register("flick", "PIECE DX DZ POWER", Flick);
    ScriptDriver::Register("state", "FILE.json", WriteMatchState);
    Match::Runtime::AddMatchCompanions();
    RegisterScenes();
}

}  // namespace Vorlane
