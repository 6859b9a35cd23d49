#include "collection/Collection.h"

#include "collection/CardWindow.h"
#include "collection/CollectionWindow.h"
#include "collection/DownloadsWindow.h"
#include "collection/FormationWindow.h"

namespace Vorlane {

void RegisterCollectionWindows() {
    Windows::Register<CollectionWindow>("collection");
    Windows::Register<CardWindow>("card");
    Windows::Register<FormationWindow>("formation");
    Windows::Register<DownloadsWindow>("downloads");
}

}  // namespace Vorlane
