#pragma once
#include "player/ResourceDownloads.h"
#include "ui/Window.h"

namespace Vorlane {

/// All downloadable picture packs, each with its size, its progress and one button. Downloads continue after the window
/// is closed.
class DownloadsWindow : public Window {
private:
    Frame GetFrame() const override;
    void Build(Rect& page) override;
    void OnCreated() override;

    void AddActions(Rect& page);
    void AddRow(Rect& list, int index, const ResourceDownloads::PackRef& pack);
    void Draw();
    std::string Summary() const;
    Task<> Refresh();
    void DownloadAll();

    struct Row {
        ResourceDownloads::PackRef pack;
        Ref<Label> sizes, state, caption;
        Ref<Image> bar;
        Ref<Button> action;
    };
    void Show(const Row& row) const;

    std::vector<Row> rows;
    Ref<ScrollView> list;
    Ref<Label> summary;
    Ref<Button> downloadAll;
};

}  // namespace Vorlane
