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

/// Texts about the ten powers.
struct PowerText {
    static std::string Title(Match::PowerId power);     // "Racines"; like the others, empty without a power
    static std::string Description(Match::PowerId id);  // begins with the title and a colon
    static std::string Of(Match::PowerId power);        // description and price
};

}  // namespace Vorlane
