/*
 * Turns a kingdom into the texts that players read and into the id used for files and the server.
 * Name and Tagline look up one text key per kingdom, with French wording beside it, and Describe
 * joins the two. FileId takes its word from the catalogue instead, so it doesn't depend on the
 * text tables.
 */
#include "cards/Kingdoms.h"

#include "base/Text.h"
#include "base/Texts.h"

namespace Vorlane {

std::string Kingdoms::Name(Kingdom kingdom) {
    switch (kingdom) {
        case Kingdom::Ngowoun: return Texts::Get("Kingdom_Ngowoun", "Ngowoun");
        case Kingdom::Ongola: return Texts::Get("Kingdom_Ongola", "Ongola");
        case Kingdom::Djalonde: return Texts::Get("Kingdom_Djalonde", "Djalonde");
        case Kingdom::Saokoto: return Texts::Get("Kingdom_Saokoto", "Saokoto");
        case Kingdom::BellAkwa: return Texts::Get("Kingdom_BellAkwa", "BellAkwa");
        case Kingdom::GwaRwe: return Texts::Get("Kingdom_GwaRwe", "Gwa-Rwe");
        case Kingdom::Abakwa: return Texts::Get("Kingdom_Abakwa", "Abakwa");
        case Kingdom::Fussep: return Texts::Get("Kingdom_Fussep", "Fussep");
        case Kingdom::Ebolo: return Texts::Get("Kingdom_Ebolo", "Ébolo");
        case Kingdom::SiliconFako: return Texts::Get("Kingdom_SiliconFako", "Silicon Fako");
        // Takes Inconnu and also any number outside the enum, so the result is a text in every
        // case.
        default: return Texts::Get("Kingdom_Unknown", "Origine inconnue");
    }
}

std::string Kingdoms::Tagline(Kingdom kingdom) {
    switch (kingdom) {
        case Kingdom::Ngowoun: return Texts::Get("Kingdom_Ngowoun_Tag", "hauts plateaux, éleveurs, terre des vents");
        case Kingdom::Ongola: return Texts::Get("Kingdom_Ongola_Tag", "sept collines sacrées, cœur du monde");
        case Kingdom::Djalonde: return Texts::Get("Kingdom_Djalonde_Tag", "forêt dense, gardiens de la nature");
        case Kingdom::Saokoto: return Texts::Get("Kingdom_Saokoto_Tag", "savane aride, guerriers du sable");
        case Kingdom::BellAkwa: return Texts::Get("Kingdom_BellAkwa_Tag", "cité portuaire, sirènes des mangroves");
        case Kingdom::GwaRwe: return Texts::Get("Kingdom_GwaRwe_Tag", "plaines fluviales, cavaliers, lamidats");
        case Kingdom::Abakwa: return Texts::Get("Kingdom_Abakwa_Tag", "montagnes brumeuses, sculpteurs");
        case Kingdom::Fussep: return Texts::Get("Kingdom_Fussep_Tag", "hautes\u00a0terres, artisans du bronze");
        case Kingdom::Ebolo: return Texts::Get("Kingdom_Ebolo_Tag", "forêt équatoriale, sages et guérisseurs");
        case Kingdom::SiliconFako:
            return Texts::Get("Kingdom_SiliconFako_Tag", "volcan\u00a0sacré, peuple de la montagne de feu");
        default: return Texts::Get("Kingdom_Unknown_Tag", "personne ne sait d'où il vient");
    }
}

std::string Kingdoms::Describe(Kingdom kingdom) {
    // With the wording above, Ongola gives "Ongola, sept collines sacrées, cœur du monde".
    return Name(kingdom) + ", " + Tagline(kingdom);
}

std::string Kingdoms::FileId(Kingdom kingdom) {
    // Name would not do here: it gives "Gwa-Rwe" with a hyphen, and its text may change with the
    // tables.
    return ToLower(CollectionCatalog::WordOf(kingdom));
}

}  // namespace Vorlane
