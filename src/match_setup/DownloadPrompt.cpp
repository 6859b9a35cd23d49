/*
 * Shows a download button in place of an item's pictures until the phone has them. Attach wires a
 * tap to Download and the download service's change signal to Show. Show either sets the caption
 * or, once the item is ready, hides the button and runs the callback. Download leaves its outcome
 * in `error`, which Show and FitCaption read to choose the text and the layout.
 */
#include "match_setup/DownloadPrompt.h"

#include <algorithm>

#include "base/Texts.h"
#include "engine/World.h"
#include "player/ResourceDownloads.h"
#include "ui/GameUi.h"

namespace Vorlane {

static const Place OneLine = Share(0.06f, 0.28f, 0.94f, 0.5f);
static constexpr float Large = 32, Small = 24;  // font sizes

DownloadPrompt* DownloadPrompt::Attach(Component& view, const CollectionItem& item, std::function<void()> ready) {
    if (The<ResourceDownloads>().IsReady(item)) return nullptr;
    auto& button = GameUi::Button(view, "Télécharger cette ressource", {.place = OneLine});
    auto& prompt = button.AddSibling<DownloadPrompt>();
    prompt.itemId = item.id;
    prompt.ready = std::move(ready);
    prompt.caption = GameUi::Text(button, "Libellé", {.size = Large, .smallest = Small, .place = Fill(12, 10, 12, 4)});
    button.Clicked.Add(&prompt, &DownloadPrompt::Download);
    The<ResourceDownloads>().Changed.Add(&prompt, &DownloadPrompt::Show);
    prompt.Show();
    return &prompt;
}

void DownloadPrompt::Show() {
    const CollectionItem* item = CollectionCatalog::Find(itemId);
    if (!item || The<ResourceDownloads>().IsReady(*item)) {
        Object().SetActive(false);
        // Emptying `ready` before the call makes it run at most once, although Changed can bring
        // Show here again.
        if (const auto show = std::exchange(ready, nullptr)) show();
        return;
    }
    const auto pack = The<ResourceDownloads>().For(*item);
    caption->SetText(!error.empty()          ? error
                     : pack && pack->running ? Texts::Get("UIResource_Downloading", "TÉLÉCHARGEMENT…")
                                             : Texts::Get("UIResource_Download", "TÉLÉCHARGER"));
    FitCaption();
}

/// An error text needs several lines, so the button grows with it.
void DownloadPrompt::FitCaption() {
    constexpr float Padding = 16;
    const bool explains = !error.empty();
    caption->Restyle([explains](TextStyle& style) {
        style.wrap = explains;
        style.size = explains ? Small : Large;
    });
    Place place = OneLine;
    // Back to one line first, so that the room measured below isn't that of a button which an
    // earlier error made taller.
    Get<Rect>()->Set(place);
    if (!explains) return;
    const Vec2 room = caption->GetRect().Size();
    place.pivot.y = 0;  // grow upwards: the item's name is below
    // Adds only the height that is missing: text 70 high in a room of 40 gives 70 + 16 - 40 = 46.
    place.size.y = std::max(0.0f, caption->PreferredSize(room.x).y + Padding - room.y);
    Get<Rect>()->Set(place);
}

Task<> DownloadPrompt::Download() {
    error.clear();
    if (co_await The<ResourceDownloads>().DownloadForPlayer(itemId)) co_return;
    const CollectionItem* item = CollectionCatalog::Find(itemId);
    const auto pack = item ? The<ResourceDownloads>().For(*item) : nullptr;
    error = pack ? pack->Explain() : Texts::Get("UIResource_RetryLong", "INDISPONIBLE · RÉESSAYER");
    // Show takes an empty `error` for no error at all, so a failure must always leave some text.
    if (error.empty()) error = Texts::Get("UI_Retry", "RÉESSAYER");
    Show();
}

}  // namespace Vorlane
