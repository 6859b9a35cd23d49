#pragma once
#include <string>

#include "cards/Catalogue.h"

namespace Vorlane {

/// Texts about the ten kingdoms.
struct Kingdoms {
    static std::string Name(Kingdom kingdom);
    static std::string Tagline(Kingdom kingdom);
    static std::string Describe(Kingdom kingdom);  // name and tagline
    static std::string FileId(Kingdom kingdom);    // "bellakwa": name of its emblem's file, and the server's id
};

}  // namespace Vorlane
