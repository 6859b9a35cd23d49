/*
 * Builds the dialog that tells the player why a match is off, or that it goes on elsewhere. The
 * words of Subject() choose the text and decide whether a second button offers a new search.
 */
#include "online/MatchCancelledWindow.h"

#include "base/Texts.h"
#include "engine/World.h"
#include "engine/ui/QuickTaps.h"
#include "online/OnlinePlay.h"
#include "ui/GameUi.h"

namespace Vorlane {

Window::Frame MatchCancelledWindow::GetFrame() const {
    return {.size = {1240, 560}, .layer = Layers::Dialog, .cross = false};
}

void MatchCancelledWindow::Build(Rect& page) {
    // "elsewhere" must be the entire subject, while "played" is found among other words. Any other
    // subject, even an empty one, gets the text about the failed preparation.
    const std::string text =
        Subject() == "elsewhere"
            ? Texts::Get("Cancelled_Elsewhere", "MATCH EN COURS\nTu le continues sur un autre téléphone.")
        : Subject().find("played") != std::string::npos
            ? Texts::Get("Cancelled_Played", "MATCH ANNULÉ\nAucune défaite ni perte d'Elo.")
            : Texts::Get("Cancelled_Message",
                         "MATCH ANNULÉ\nLa préparation du match n'a pas pu se terminer.\n"
                         "Aucune défaite ni perte d'Elo.");
    // The first line of the text becomes the title and the rest the message. A text without a line
    // break is shown entirely as the title, above an empty message.
    const size_t line = text.find('\n');
    GameUi::Title(
        page, "Titre",
        {.text = text.substr(0, line), .size = 64, .place = Place{{0, 1}, {1, 1}, {0.5f, 1}, {0, -10}, {0, 90}}});
    GameUi::Text(page, "Message",
                 {.text = line == text.npos ? "" : text.substr(line + 1),
                  .size = 42,
                  .place = Fill(20, 160, 20, 110),
                  .wrap = true});
    const bool ranked = Subject().find("ranked") != std::string::npos;
    // Alone, this button takes the middle half of the width, 0.25 to 0.75. Beside the search
    // button it spans 0 to 0.47, and the other begins at 0.51.
    GameUi::Button(page, "Bouton Fermer l'avis",
                   {.text = Texts::Get("Cancelled_Close", "FERMER"),
                    .place = Place{{ranked ? 0 : 0.25f, 0}, {ranked ? 0.47f : 0.75f, 0}, {0.5f, 0}, {0, 0}, {0, 140}}})
        .Clicked.Add(this, &MatchCancelledWindow::Close);
    if (!ranked) return;
    auto& search = GameUi::Button(page, "Bouton Rechercher",
                                  {.text = Texts::Get("Cancelled_Search", "RECHERCHER"),
                                   .tone = Tone::Gold,
                                   .place = Place{{0.51f, 0}, {1, 0}, {0.5f, 0}, {0, 0}, {0, 140}}});
    search.AddSibling<DeliberateTaps>();
    search.Clicked.Add(this, [this] {
        Close();
        The<OnlinePlay>().Search();
    });
}

}  // namespace Vorlane
