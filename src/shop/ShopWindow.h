#pragma once
#include <vector>

#include "cards/Catalogue.h"
#include "ui/Window.h"

namespace Vorlane {

class Plate;

/// The shop for match cosmetics and emotes: a page with the day's three featured items, then one shelf for each kind.
/// Opened with an item's id, it starts at that item's shelf.
class ShopWindow : public Window {
private:
    struct Shelf {
        bool featured = false;
        CollectionSpace space = CollectionSpace::Stadiums;
        Ref<Plate> face;
        Ref<Label> caption;
    };

    Frame GetFrame() const override { return {.form = Form::Page, .veil = 0.78f}; }
    void Build(Rect& page) override;
    void OnStarted() override;
    void OnFrame() override { RebuildOnResize(); }

    void AddRail(Rect& page);
    void AddShelf(Rect& column, Shelf& shelf, float top);
    int ShelfOf(const CollectionItem* item) const;  // the featured page if it isn't on any
    void Choose(int index);
    void UpdateContent();
    void ShowContent();
    void AddFeatured();
    void AddEmptyFeatured();
    void AddItems(CollectionSpace space);
    std::string CurrentState() const;

    std::vector<Shelf> shelves;
    Ref<ScrollView> rail;
    Ref<Rect> content;
    int current = -1;
    std::string shownState;
};

}  // namespace Vorlane
