#pragma once
#include <string>

#include "cards/Catalogue.h"

namespace Vorlane {

/// The ten kingdoms in words.
struct Kingdoms {
    static std::string Name(Kingdom kingdom);
    static std::string Tagline(Kingdom kingdom);
    static std::string Describe(Kingdom kingdom);  // name and tagline
    static std::string FileId(Kingdom kingdom);    // "bellakwa": its emblem's file, and how the server writes it
};

/// The ten powers in words.
struct PowerText {
    static std::string Title(Match::PowerId power);        // "Racines"; empty like the others for no power
    static std::string Description(Match::PowerId power);  // begins with the title and a colon
    static std::string Of(Match::PowerId power);           // with what it costs
};

}  // namespace Vorlane
