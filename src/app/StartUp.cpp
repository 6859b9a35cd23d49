/*
 * Runs the set-up steps of the whole program in one fixed order: script commands, texts and data
 * first, then what the scenes and rooms install. It only calls other parts and keeps nothing
 * itself.
 */
#include "app/StartUp.h"

#include "app/MatchCommands.h"
#include "app/ScriptDriver.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "boot/BootRoom.h"
#include "cards/Catalogue.h"
#include "cards/FootballDatabase.h"
#include "engine/Input.h"
#include "engine/Resources.h"
#include "match_fx/MatchEffects.h"
#include "match_hud/MatchDisplays.h"
#include "match_setup/MatchSetup.h"
#include "player/VideoOffers.h"
#include "scenes/Rooms.h"
#include "scenes/Scenes.h"
#include "telemetry/MobileServicesRuntime.h"
#include "ui/CurrencyText.h"
#include "ui/MobileKeyboardLayout.h"

namespace Vorlane {

void StartUp() {
    The<MobileServicesRuntime>().Begin();  // first, so that the launch is the first event logged
    AddScriptCommands();
    AddMatchCommands();
    // Set before the language is chosen, so that its table can be read. The code becomes part of
    // the file name: "DE" reads Localization_DE.json.
    Texts::ReadTable = [](const std::string& code) {
        return Resources::Text("Localization/Localization_" + code + ".json");
    };
    Texts::SetLanguage(ToUpper(Device::Language()));
    // A missing file is passed on as an empty text, without an exception here.
    CollectionCatalog::Load(Resources::Text("Collection/Catalogue.json").value_or(""));
    FootballDatabase::Load(Resources::Text("Football/Clubs.json").value_or(""));
    Match::Runtime::AddMatchEffects();
    Match::Runtime::AddMatchDisplays();
    CurrencyText::Install();
    MobileKeyboardLayout::Install();
    RegisterScenes();
    InstallAccounts();
    SetUpMatches();
    OfferVideos();
    RegisterRooms();
}

}  // namespace Vorlane
