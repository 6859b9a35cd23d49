#pragma once
#include "base/Files.h"
#include "cards/Catalogue.h"
#include "server/ServerSettings.h"

namespace Vorlane {

/// Also loads the catalogue, because the settings' prices are checked against it.
inline ServerSettings LoadGameSettings() {
    CollectionCatalog::Load(Files::ReadText(VORLANE_CONTENT "/Collection/Catalogue.json").value_or(""));
    return ServerSettings::Read(Files::ReadText(VORLANE_CONTENT "/server.json").value_or(""));
}

}  // namespace Vorlane
