/*
 * Lists the packs of extra resources with their sizes, their progress and a button that starts or
 * stops each download. The<ResourceDownloads> holds the packs and does the work, so downloads go
 * on when the window closes. Its Changed event calls Draw, which makes new rows only if the list
 * of packs is a different one and then has Show rewrite the texts and the bar of each row. Summary
 * adds the rows up and includes the last failure to fetch the list.
 */
#include "collection/DownloadsWindow.h"

#include <algorithm>

#include "backend/BackendSession.h"
#include "base/Texts.h"
#include "engine/World.h"
#include "ui/FadingListEdge.h"
#include "ui/GameUi.h"
#include "ui/Toast.h"

namespace Vorlane {

using PackRef = ResourceDownloads::PackRef;

static constexpr float RowHeight = 190, RowGap = 16;

Window::Frame DownloadsWindow::GetFrame() const {
    return {.title = Texts::Get("UIResource_Title", "RESSOURCES SUPPLÉMENTAIRES"), .size = {1600, 900}};
}

void DownloadsWindow::OnCreated() {
    The<ResourceDownloads>().Changed.Add(this, &DownloadsWindow::Draw);
    // Not awaited: a failure shows up in the summary through ListError, whereas Refresh, behind
    // the button, also shows a toast.
    The<ResourceDownloads>().Refresh(RetryPolicy::ForPlayer());
}

void DownloadsWindow::Build(Rect& page) {
    summary = GameUi::Text(page, "Résumé",
                           {.text = Texts::Get("UIResource_Loading", "Chargement des lots…"),
                            .size = 34,
                            .place = Share(0, 0.87f, 1, 1),
                            .color = GameUi::Muted,
                            .wrap = true});
    list = Ui::Scroll(page, "Lots", Share(0, 0.22f, 1, 0.86f));
    FadingListEdge::Add(*list);
    // Rows left from an earlier page would match the packs in Draw, which would then add none to
    // the new list.
    rows.clear();
    AddActions(page);
    Draw();
}

void DownloadsWindow::AddActions(Rect& page) {
    auto& refresh = GameUi::Button(
        page, "Actualiser",
        {.text = Texts::Get("UIResource_Refresh", "ACTUALISER"), .size = 40, .place = Share(0, 0, 0.27f, 0.18f)});
    refresh.Clicked.Add(this, &DownloadsWindow::Refresh);
    downloadAll = GameUi::Button(page, "Tout télécharger",
                                 {.text = Texts::Get("UIResource_All", "TOUT TÉLÉCHARGER"),
                                  .size = 40,
                                  .tone = Tone::Gold,
                                  .place = Share(0.29f, 0, 0.63f, 0.18f)});
    downloadAll->Clicked.Add(this, &DownloadsWindow::DownloadAll);
    GameUi::Text(
        page, "Info",
        {.text = Texts::Get("UIResource_MayClose", "Tu peux fermer cette fenêtre : les téléchargements continuent."),
         .size = 32,
         .place = Share(0.65f, 0, 1, 0.18f),
         .color = GameUi::Muted,
         .wrap = true});
}

Task<> DownloadsWindow::Refresh() {
    Toast::ShowFailure(co_await The<ResourceDownloads>().Refresh(RetryPolicy::ForPlayer()));
}

void DownloadsWindow::DownloadAll() {
    // A copy, unlike in Draw, so that the loop doesn't depend on the service's list while
    // downloads are being started.
    const auto packs = The<ResourceDownloads>().Packs();
    for (const PackRef& pack : packs)
        if (!pack->running && !The<ResourceDownloads>().Complete(*pack)) The<ResourceDownloads>().Download(pack);
}

void DownloadsWindow::Draw() {
    // Changed can fire before Build has made the list.
    if (!list) return;
    const auto& packs = The<ResourceDownloads>().Packs();
    // Compares the packs in order. While only progress changes, the rows and their buttons stay as
    // they are.
    if (!std::ranges::equal(rows, packs, {}, &Row::pack)) {
        GameUi::Clear(*list->content);
        rows.clear();
        // AddRow appends to `rows`, so the size before each call is the new row's index.
        for (const PackRef& pack : packs) AddRow(*list->content, int(rows.size()), pack);
        list->content->SetHeight(float(packs.size()) * (RowHeight + RowGap));
    }
    for (const Row& row : rows) Show(row);
    summary->SetText(Summary());
    // Without rows the summary takes over the empty list's area; otherwise it goes back to its
    // strip along the top.
    summary->GetRect().Set(rows.empty() ? Share(0, 0.22f, 1, 0.86f) : Share(0, 0.87f, 1, 1));
    downloadAll->SetInteractable(
        std::ranges::any_of(packs, [](const PackRef& pack) { return !The<ResourceDownloads>().Complete(*pack); }));
}

/// The error of the last request for the list of packs; empty if there was none.
static std::string ListError() {
    const Outcome& last = The<ResourceDownloads>().LastRefresh();
    // An outdated request isn't a failure that the player needs to hear about.
    if (last || last.end == Outcome::Stale) return {};
    // A refusal is tested first: it gives the same text whether or not the player is logged in.
    // Only what remains is put down to the connection.
    if (last.end == Outcome::Refused)
        return Texts::Get("UIResource_Unavailable", "Catalogue de ressources indisponible.");
    if (!The<BackendSession>().IsLoggedIn())
        return Texts::Get("UIResource_SignIn", "Connecte-toi pour consulter les ressources disponibles.");
    return Texts::Get("UIResource_ListFailed", "Impossible de charger les lots. Vérifie ta connexion ou réessaie.");
}

std::string DownloadsWindow::Summary() const {
    const auto& downloads = The<ResourceDownloads>();
    const std::string failure = ListError();
    // A failure takes precedence, as an empty list then doesn't mean that no packs are published.
    if (rows.empty())
        return !failure.empty() ? failure
                                : Texts::Get("UIResource_None", "Aucun lot supplémentaire publié pour le moment.");
    int ready = 0;
    bool known = true;
    int64_t received = 0, total = 0;
    for (const Row& row : rows) {
        ready += downloads.Complete(*row.pack);
        // One pack of unknown size is enough for the summary to replace the total with a text,
        // since the sum would be too low.
        known = known && row.pack->SizeKnown();
        // What is installed and what the pack has received count together: 30 installed and 10
        // received make 40. Show does the same for a single row.
        received += downloads.Installed(*row.pack) + row.pack->received;
        total += row.pack->Total();
    }
    // With rows on display a failure goes on a second line, below figures that still hold for the
    // known packs.
    return Texts::Get("UIResource_Summary", "{0}/{1} LOTS PRÊTS   ·   {2} / {3}",
                      {ready, int(rows.size()), ResourceDownloads::SizeText(received),
                       known ? ResourceDownloads::SizeText(total)
                             : Texts::Get("UIResource_TotalUnknown", "taille totale à confirmer")}) +
           (failure.empty() ? "" : "\n" + failure);
}

void DownloadsWindow::AddRow(Rect& parent, int index, const PackRef& pack) {
    // Rows hang from the top of the content: the one with index 2 starts 2 * (190 + 16) = 412
    // below it.
    const Place place{{0, 1}, {1, 1}, {0.5f, 1}, {0, -float(index) * (RowHeight + RowGap)}, {-8, RowHeight}};
    Plate& plate = GameUi::Panel(parent, pack->id, place, {.radius = 26, .depth = 6, .shadow = 0});
    Row row{.pack = pack};
    GameUi::Text(plate, "Lot",
                 {.text = pack->Title(), .size = 38, .place = Share(0.025f, 0.7f, 0.72f, 0.95f), .align = Align::Left});
    row.sizes = GameUi::Text(plate, "Poids",
                             {.size = 32,
                              .smallest = 26,
                              .place = Share(0.025f, 0.3f, 0.72f, 0.72f),
                              .color = GameUi::Muted,
                              .align = Align::Left,
                              .wrap = true});
    row.state = GameUi::Text(
        plate, "État", {.size = 32, .smallest = 26, .place = Share(0.025f, 0.13f, 0.72f, 0.32f), .align = Align::Left});
    Image& track = Ui::Box(plate, "Progression",
                           {.place = Share(0.025f, 0.07f, 0.72f, 0.13f), .color = Color::Hex(0x071F29), .radius = 5});
    // Has no place of its own yet; Show sets its width as a share of the track.
    row.bar = Ui::Box(track, "Téléchargé", {.color = GameUi::Selection, .radius = 5});
    auto& action = GameUi::Button(plate, "Action", {.place = Share(0.74f, 0.16f, 0.98f, 0.88f)});
    row.caption = GameUi::Text(action, "Texte", {.size = 34, .smallest = 26, .place = Fill(14, 12, 14, 4)});
    row.action = action;
    // `running` is read at the tap, so one listener serves for starting, stopping and trying
    // again. It holds its own reference to the pack and doesn't need the row.
    action.Clicked.Add(this, [pack] {
        if (pack->running)
            The<ResourceDownloads>().Stop(*pack);
        else
            The<ResourceDownloads>().Download(pack);
    });
    rows.push_back(std::move(row));
}

void DownloadsWindow::Show(const Row& row) const {
    const auto& downloads = The<ResourceDownloads>();
    const ResourceDownloads::Pack& pack = *row.pack;
    const bool complete = downloads.Complete(pack);
    const int64_t received = downloads.Installed(pack) + pack.received, total = pack.Total();
    row.sizes->SetText(Texts::Get(
        "UIResource_Weight", "TOTAL : {0}   ·   REÇU : {1}\nVITESSE : {2}",
        {pack.SizeKnown() ? ResourceDownloads::SizeText(total)
                          : Texts::Get("UIResource_SizeUnknown", "taille à confirmer"),
         ResourceDownloads::SizeText(received), pack.running ? ResourceDownloads::SpeedText(pack.speed) : "—"}));
    row.state->SetText(complete ? Texts::Get("UIResource_Ready", "✓ Ressources installées") : pack.Explain());
    row.state->SetColor(complete ? GameUi::Positive : GameUi::WarningInk);
    // A complete pack fills the bar whatever its sizes say. A total of 0 gives an empty bar
    // instead of a division by zero, and the clamp keeps the bar inside its track if more arrives
    // than was announced. Otherwise 30 of 120 gives 0.25.
    const float share = complete ? 1 : total > 0 ? std::clamp(float(received) / float(total), 0.0f, 1.0f) : 0;
    row.bar->GetRect().Set(Share(0, 0, share, 1));
    // The order matters: a pack that runs again after trouble offers to stop, in line with what a
    // tap then does. The last two captions both lead to Download.
    row.caption->SetText(complete       ? Texts::Get("UIResource_Done", "PRÊT")
                         : pack.running ? Texts::Get("UIResource_Stop", "ARRÊTER")
                         : pack.trouble ? Texts::Get("UI_Retry", "RÉESSAYER")
                                        : Texts::Get("UIResource_Download", "TÉLÉCHARGER"));
    row.action->SetInteractable(!complete);
}

}  // namespace Vorlane
