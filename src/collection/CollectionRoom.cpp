/*
 * Ties the names of the collection's windows to their classes and tells the player, in a toast,
 * why a squad couldn't be saved.
 */
#include "collection/CollectionRoom.h"

#include "base/Texts.h"
#include "collection/CardWindow.h"
#include "collection/CollectionWindow.h"
#include "collection/DownloadsWindow.h"
#include "collection/FormationWindow.h"
#include "engine/World.h"
#include "player/CollectionService.h"
#include "ui/Toast.h"

namespace Vorlane {

void RegisterCollectionWindows() {
    Windows::Register<CollectionWindow>("collection");
    Windows::Register<CardWindow>("card");
    Windows::Register<FormationWindow>("formation");
    Windows::Register<DownloadsWindow>("downloads");
    // Reported here, as the player may have left the squad's screen by then.
    The<CollectionService>().SquadSaved.Add([](const Outcome& outcome) {
        // A success needs no message, and a stale outcome is passed over in silence too.
        if (outcome || outcome.end == Outcome::Stale) return;
        // The two known codes have their own texts. Whatever else went wrong, even a refusal with
        // another code, ends in the last text, about the connection.
        Toast::Show(
            outcome.code == SquadChanged
                ? Texts::Get("Squad_ChangedElsewhere", "Équipe modifiée sur un autre téléphone. Refais ton changement.")
            : outcome.code == "not_downloaded"
                ? Texts::Get("Squad_NotDownloaded",
                             "Équipe non enregistrée : une de ses cartes n'est pas encore téléchargée.")
                : Texts::Get("Squad_SaveFailed", "Équipe non enregistrée. Vérifie ta connexion."));
    });
}

}  // namespace Vorlane
