#pragma once
#include "cards/Catalogue.h"
#include "player/CollectionService.h"
#include "ui/List.h"
#include "ui/Window.h"

namespace Vorlane {

class Plate;

/// All collectible items, by shelf. An item opens in its own window, "card".
class CollectionWindow : public Window {
private:
    Frame GetFrame() const override { return {.form = Form::Page}; }
    void Build(Rect& page) override;
    void OnCreated() override;
    void OnFrame() override { RebuildOnResize(); }
    void OnDestroyed() override;

    void AddShelves(Rect& page);
    void AddShelf(Component& place, int index);
    struct Tiles {
        Vec2 size;
        int columns = 0;  // 0: as many as fit
    };
    Tiles FitTiles(Vec2 area) const;
    void AddGrid();
    void Choose(int shelf);
    void Draw();
    Task<> RefreshCollection();
    static bool HasData();  // from the server or saved on this phone
    Task<Reply<std::vector<const CollectionItem*>>> LoadFirstTime();
    std::vector<const CollectionItem*> Items() const;
    std::string DescribeTiles(const std::vector<const CollectionItem*>& items) const;
    std::string ProgressText() const;

    void FillTile(Rect& cell, const CollectionItem& item);

    struct Shelf {
        Ref<Plate> plate;
        Ref<Label> count;
    };
    std::vector<Shelf> shelves;
    int chosen = 0;
    std::string shownTiles;  // see DescribeTiles
    int serverReturns = 0;   // after outages, while this window was open
    Ref<List<const CollectionItem*>> grid;
    Ref<ScrollView> shelfList;
    Ref<Label> progress;
    Ref<Rect> gridArea;
};

}  // namespace Vorlane
