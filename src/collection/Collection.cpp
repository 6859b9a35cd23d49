/*
 * Ties the names of the collection's windows to their classes and reports how saving the squad
 * went, whichever window is open.
 */
#include "collection/Collection.h"

#include "base/Texts.h"
#include "collection/CardWindow.h"
#include "collection/CollectionWindow.h"
#include "collection/DownloadsWindow.h"
#include "collection/FormationWindow.h"
#include "engine/World.h"
#include "player/SquadDraft.h"
#include "ui/Toast.h"

namespace Vorlane {

// Must run before one of these names is opened. A second call would add the listener again.
void RegisterCollectionWindows() {
    Windows::Register<CollectionWindow>("collection");
    Windows::Register<CardWindow>("card");
    Windows::Register<FormationWindow>("formation");
    Windows::Register<DownloadsWindow>("downloads");
    // Its player may have left the collection by then.
    The<SquadDraft>().Saved.Add([](const Outcome& outcome) {
        Toast::Tell(outcome, Texts::Get("Squad_SaveFailed", "Équipe non enregistrée. Vérifie ta connexion."));
    });
}

}  // namespace Vorlane
