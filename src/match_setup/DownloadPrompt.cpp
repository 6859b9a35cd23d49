#include "match_setup/DownloadPrompt.h"

#include "base/Texts.h"
#include "engine/World.h"
#include "player/ResourceDownloads.h"
#include "ui/GameUi.h"

namespace Vorlane {

DownloadPrompt* DownloadPrompt::Attach(Component& view, const CollectionItem& item, std::function<void()> ready) {
    if (The<ResourceDownloads>().IsReady(item)) return nullptr;
    auto& button = GameUi::Button(view, "Télécharger cette ressource", {.place = Share(0.06f, 0.28f, 0.94f, 0.5f)});
    auto& prompt = button.AddSibling<DownloadPrompt>();
    prompt.itemId = item.id;
    prompt.ready = std::move(ready);
    prompt.caption = GameUi::Text(button, "Libellé", {.size = 32, .smallest = 24, .place = Fill(12, 10, 12, 4)});
    button.Clicked.Add(&prompt, &DownloadPrompt::Download);
    The<ResourceDownloads>().Changed.Add(&prompt, &DownloadPrompt::Show);
    prompt.Show();
    return &prompt;
}

void DownloadPrompt::Show() {
    const CollectionItem* item = CollectionCatalog::Find(itemId);
    if (!item || The<ResourceDownloads>().IsReady(*item)) {
        Object().SetActive(false);
        if (const auto show = std::exchange(ready, nullptr)) show();
        return;
    }
    const auto pack = The<ResourceDownloads>().For(*item);
    caption->SetText(!trouble.empty()        ? trouble
                     : pack && pack->running ? Texts::Get("UIResource_Downloading", "TÉLÉCHARGEMENT…")
                                             : Texts::Get("UIResource_Download", "TÉLÉCHARGER"));
}

Task<> DownloadPrompt::Download() {
    trouble.clear();
    if (co_await The<ResourceDownloads>().DownloadForPlayer(itemId)) co_return;
    const CollectionItem* item = CollectionCatalog::Find(itemId);
    const auto pack = item ? The<ResourceDownloads>().For(*item) : nullptr;
    trouble = pack ? pack->Explain() : Texts::Get("UIResource_RetryLong", "INDISPONIBLE · RÉESSAYER");
    if (trouble.empty()) trouble = Texts::Get("UI_Retry", "RÉESSAYER");
    Show();
}

}  // namespace Vorlane
