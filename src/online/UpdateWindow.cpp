/*
 * Tells the player that this version can't join online matches, and offers either the update or
 * the way back. The lowest allowed version is shown only if the window was opened with one as its
 * subject. The update button is kept in a field because the running update marks it as busy.
 */
#include "online/UpdateWindow.h"

#include "base/Texts.h"
#include "engine/Input.h"
#include "telemetry/PlayServices.h"
#include "ui/Busy.h"
#include "ui/GameUi.h"

namespace Vorlane {

Window::Frame UpdateWindow::GetFrame() const {
    return {.title = Texts::Get("Update_Title", "MISE À JOUR NÉCESSAIRE"),
            .size = {1400, 600},
            .layer = Layers::Toast + 1,  // above the toast that the screen below shows
            .cross = false};
}

void UpdateWindow::Build(Rect& page) {
    std::string text = Texts::Get("Update_Message", "Cette version ne peut plus rejoindre les matchs en ligne.");
    if (!Subject().empty()) text += "\n" + Texts::Get("Update_Minimum", "Version minimale : {0}", {Subject()});
    GameUi::Text(page, "Message", {.text = text, .size = 46, .place = Fill(30, 170, 30, 10), .wrap = true});
    update = GameUi::Button(page, "Mettre à jour",
                            {.text = Texts::Get("Update_Now", "METTRE À JOUR"),
                             .tone = Tone::Gold,
                             .place = Place{{0.46f, 0}, {1, 0}, {0.5f, 0}, {0, 0}, {0, 140}}});
    update->Clicked.Add(this, &UpdateWindow::Update);
    GameUi::Button(page, "Retour",
                   {.text = Texts::Get("Update_Back", "RETOUR AU MENU"),
                    .size = 44,
                    .place = Place{{0, 0}, {0.44f, 0}, {0.5f, 0}, {0, 0}, {0, 140}}})
        .Clicked.Add(this, &UpdateWindow::Close);
}

/// Updates inside the game if the store supports that, otherwise opens the store's page.
Task<> UpdateWindow::Update() {
    // Held until the coroutine ends, so across the wait for the store too. If it isn't obtained,
    // neither the update nor the store page is started.
    const Busy busy(*update);
    if (busy && !co_await PlayUpdates::StartImmediate()) Device::OpenUrl(StorePage);
}

}  // namespace Vorlane
