/*
 * Shows the sheet for the catalogue item whose id is the window's subject; for an id that isn't in
 * the catalogue the page stays empty.
 */
#include "collection/CardWindow.h"

#include "collection/ItemSheet.h"
#include "collection/PlayerSheet.h"

namespace Vorlane {

void CardWindow::Build(Rect& page) {
    const CollectionItem* item = CollectionCatalog::Find(Subject());
    if (!item) return;
    Rect& sheet = Ui::Group(page, "Fiche");
    if (const auto* card = dynamic_cast<const PlayerCard*>(item))
        sheet.AddSibling<PlayerSheet>().Show(*card);
    else
        sheet.AddSibling<ItemSheet>().Show(*item);
}

}  // namespace Vorlane
