/*
 * Remembers the scroll places below `root` and applies them to elements with the same path, for
 * example after a rebuild. Lists are stored by item, not by distance, so the place survives a
 * change of columns.
 */
#include "ui/ListPlaces.h"

#include "ui/List.h"

namespace Vorlane {

ListPlaces::ListPlaces(const SceneObject& root) {
    for (const ListView* list : root.GetAllInChildren<ListView>())
        items.emplace(list->Object().Path(), list->FirstVisible());
    // A list's own scroll view is left out, since its item is already stored.
    for (const ScrollView* view : root.GetAllInChildren<ScrollView>())
        if (!view->Object().GetInParents<ListView>())
            positions.emplace(view->Object().Path(), view->content->Where().position);
}

void ListPlaces::Restore(const SceneObject& root) const {
    // `ShowFrom` waits until the list has items, so this also works while it is still loading.
    for (ListView* list : root.GetAllInChildren<ListView>())
        if (const auto item = items.find(list->Object().Path()); item != items.end()) list->ShowFrom(item->second);
    for (ScrollView* view : root.GetAllInChildren<ScrollView>())
        if (const auto known = positions.find(view->Object().Path()); known != positions.end())
            view->content->SetPosition(known->second);  // the view moves it back if the content ends earlier
}

}  // namespace Vorlane
