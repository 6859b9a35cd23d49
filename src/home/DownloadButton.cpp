/*
 * Draws a download icon and keeps its button in step with the resource packs. Add builds the
 * button in a header, puts the icon on it and attaches the component to the same object. From then
 * on each change reported by ResourceDownloads runs Show, which works out visibility and badge
 * afresh from the pack list, so no state is kept here.
 */
#include "home/DownloadButton.h"

#include <algorithm>

#include "engine/World.h"
#include "home/HomeScreen.h"
#include "player/ResourceDownloads.h"
#include "ui/GameUi.h"

namespace Vorlane {

namespace {

/// An arrow that points into a tray.
class DownloadIcon : public Graphic {
    // Coordinates are fractions of the icon's area, with y growing upwards. In an area of 100 by
    // 100 at the origin, the shaft becomes a quad at (43, 40) of size 14 by 48.
    void Fill(UiMesh& mesh) override {
        const Area place = GetRect().Local();
        const auto at = [&](float x, float y) { return Vec2(place.x, place.y) + Vec2(x, y) * place.Size(); };
        const auto block = [&](float left, float bottom, float right, float top) {
            const Vec2 corner = at(left, bottom), size = at(right, top) - corner;
            mesh.Quad({corner.x, corner.y, size.x, size.y}, {}, Color32(color));
        };
        block(0.43f, 0.40f, 0.57f, 0.88f);
        block(0.14f, 0.09f, 0.86f, 0.20f);
        block(0.14f, 0.09f, 0.25f, 0.33f);
        block(0.75f, 0.09f, 0.86f, 0.33f);
        const auto corner = [&](float x, float y) { return mesh.Vertex(at(x, y), Color32(color)); };
        // The head's base at 0.52 overlaps the shaft, which ends at 0.40, so no gap shows; its tip
        // at 0.25 stays above the tray's floor, which ends at 0.20.
        mesh.Triangle(corner(0.23f, 0.52f), corner(0.77f, 0.52f), corner(0.5f, 0.25f));
    }
};

}  // namespace

void DownloadButton::Add(Component& header, const Place& place) {
    auto& button = GameUi::Button(header, "Téléchargement des ressources", {.place = place});
    Ui::Group(button, "Icône télécharger", Share(0.2f, 0.24f, 0.8f, 0.84f))
        .AddSibling<DownloadIcon>()
        .SetCatchesTouches(false);
    button.Clicked.Add(&button, [] { HomeScreen::Open("downloads"); });
    button.AddSibling<DownloadButton>();
}

void DownloadButton::OnCreated() {
    The<ResourceDownloads>().Changed.Add(this, &DownloadButton::Show);
    Show();
}

void DownloadButton::Show() {
    const auto& downloads = The<ResourceDownloads>();
    const auto& packs = downloads.Packs();
    const auto waiting = std::ranges::count_if(packs, [&](const auto& pack) { return !downloads.Complete(*pack); });
    const bool busy = std::ranges::any_of(packs, [](const auto& pack) { return pack->running; });
    Object().SetActive(!packs.empty());
    // A running download outranks the count. Otherwise 5 waiting packs show "5", 99 show "99" and
    // 100 show "99+".
    GameUi::Badge(*this, busy ? "…" : waiting > 99 ? "99+" : waiting > 0 ? std::to_string(waiting) : "");
}

}  // namespace Vorlane
