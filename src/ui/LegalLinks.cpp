/*
 * Builds a strip along the page's lower edge with two tappable texts on the left and the version
 * on the right. Each text opens the same window, "legal", with its own subject as the argument.
 */
#include "ui/LegalLinks.h"

#include "base/Texts.h"
#include "engine/Input.h"
#include "ui/GameUi.h"
#include "ui/Window.h"

namespace Vorlane {

void LegalLinks::AddFooter(Rect& page) {
    constexpr float height = 62;
    // The strip starts 22 units below the page's lower edge, so 40 of its 62 units lie within the
    // page.
    Rect& footer = Ui::Group(page, "Liens légaux", {{0, 0}, {1, 0}, {0.5f, 0}, {0, -22}, {0, height}});
    Ui::Box(footer, "Trait", {.place = {{0, 1}, {1, 1}, {0.5f, 0.5f}, {0, 0}, {0, 3}}, .color = Color(1, 1, 1, 0.16f)});
    GameUi::Text(footer, "Version",
                 {.text = Texts::Get("Game_Version", "Version {0}", {Device::Version()}),
                  .size = 34,
                  .place = Share(0.7f, 0, 1, 1),
                  .color = GameUi::Muted,
                  .align = Align::Right});
    const auto add = [&](const char* subject, std::string text, float left, float right) {
        Label& label = GameUi::Text(footer, subject,
                                    {.text = std::move(text),
                                     .size = 34,
                                     .place = Share(left, 0, right, 1),
                                     .color = GameUi::LinkColor,
                                     .align = Align::Left});
        // The label itself is the button, so its whole share of the width is meant for taps, not
        // just the letters; the gap from 0.3 to 0.34 separates the two links.
        auto& button = GameUi::MakeButton(label);
        // Copies only the pointer, so `subject` must outlive the button, as the string literals
        // below do.
        button.Clicked.Add(&button, [subject] { Windows::Open("legal", subject); });
    };
    add("privacy", Texts::Get("Legal_Privacy", "Politique de confidentialité"), 0, 0.3f);
    add("deletion", Texts::Get("Legal_Delete", "Demande de suppression"), 0.34f, 0.66f);
}

}  // namespace Vorlane
