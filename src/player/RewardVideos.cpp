/*
 * Turns the end of a rewarded video into a text for the player; Unavailable, like any value
 * without its own case, gets the text that suggests trying later.
 */
#include "player/RewardVideos.h"

#include "base/Texts.h"

namespace Vorlane {

std::string Explain(VideoEnd end) {
    switch (end) {
        case VideoEnd::Verified:
            return Texts::Get("Ads_Verified", "Publicité validée. Ta progression est enregistrée.");
        case VideoEnd::Pending:
            return Texts::Get("Ads_Pending",
                              "Validation en cours. Ta récompense arrivera après confirmation du serveur.");
        case VideoEnd::Cancelled: return Texts::Get("Ads_Cancelled", "Publicité fermée. Aucun achat effectué.");
        default: return Texts::Get("Ads_TryLater", "Publicité indisponible pour le moment. Réessaie plus tard.");
    }
}

}  // namespace Vorlane
