/*
 * Shows one short message at a time on a screen of its own. Show finds or creates that screen and
 * hands it the text; Say stops the message that is running, and Run builds the plate, fades it in,
 * waits, fades it out and destroys the screen. ShowFailure and ShowIfFailed choose whether and
 * what to show for the outcome of a call.
 */
#include "ui/Toast.h"

#include <algorithm>

#include "base/Texts.h"
#include "engine/Routine.h"
#include "ui/GameUi.h"
#include "ui/SafeAreaFitter.h"
#include "ui/Window.h"

namespace Vorlane {
namespace {

/// A new message replaces the current one at once.
class ToastScreen : public Component {
public:
    void Say(std::string text, std::shared_ptr<Sprite> picture) {
        // The routine must stop before its plate is cleared, because its animation holds
        // references to the plate and its group.
        running.Stop();
        GameUi::Clear(*this);
        running = Run(std::move(text), std::move(picture));
    }

private:
    /// Below the title of an open window, or below the scoreboard.
    static float Top() { return Windows::Top() ? -256 : -140; }

    // The waiting time grows with the text: 48 bytes stay 1.4 + 2 = 3.4 seconds between the two
    // fades. It counts bytes, so an accented letter in UTF-8 counts more than once.
    Routine Run(std::string text, std::shared_ptr<Sprite> picture) {
        Plate& plate = Build(text, picture);
        auto& group = plate.AddSibling<CanvasGroup>();
        group.SetBlocksTouches(false);
        // Moves the plate down by 30 units while it appears, and back up when run in reverse. The
        // resting height is read once, so a window opened later doesn't shift the message.
        auto show = [&plate, &group, top = Top()](float k) {
            group.SetAlpha(k);
            plate.GetRect().SetPosition({0, top + 30 * (1 - k)});
        };
        co_await Animate(0.18f, show);
        // Longer texts stay longer: people read about twenty letters a second.
        co_await RealSeconds(1.4f + float(text.size()) / 24);
        co_await Animate(0.2f, [show](float k) { show(1 - k); });
        Object().Destroy();
    }

    Plate& Build(const std::string& text, const std::shared_ptr<Sprite>& picture) {
        // Room for the picture: it ends at 32 + 104 = 136, and the text begins at 48 + 116 = 164.
        const float before = picture ? 116 : 0;
        Rect& safe = Ui::Group(*this, "Zone sure");
        safe.AddSibling<SafeAreaFitter>();
        Plate& plate = GameUi::Panel(safe, "Message bref", At(Anchor::Top, {900, 108}), {.radius = 50});
        Label& label = GameUi::Text(plate, "Texte", {.text = text, .size = 38, .wrap = true});
        label.GetRect().Set(Fill(48 + before, 18, 48, 8));
        if (picture)
            Ui::Box(plate, "Image",
                    {.place = At(Anchor::Left, Vec2(104), {32, 5}), .sprite = picture, .keepAspect = true});
        // The plate's size can only be set once the text is measured. Words of 600 by 45 give a
        // plate of 710 by 108, or 826 by 128 with a picture.
        const Vec2 words = label.PreferredSize(1400 - 96 - before);
        plate.GetRect().Set(At(Anchor::Top, {std::max(words.x + 110 + before, 420.0f),
                                             std::max(picture ? 128.0f : 108.0f, words.y + 50)}));
        return plate;
    }

    Routine running;
};

}  // namespace

void Toast::Show(std::string text, std::string_view picture) {
    // An empty text leaves the current message as it is.
    if (text.empty()) return;
    auto* screen = Scenes::FindFirst<ToastScreen>();
    if (!screen) screen = &Ui::Root("Messages brefs", Layers::Toast).AddSibling<ToastScreen>();
    screen->Say(std::move(text), picture.empty() ? nullptr : MatchUi::Art(picture));
}

void Toast::Hide() {
    if (auto* screen = Scenes::FindFirst<ToastScreen>()) screen->Object().Destroy();
}

// The task and the text are taken by value, so they live in the coroutine while it waits.
Task<> Toast::ShowIfFailed(Task<Outcome> call, std::string text) {
    co_await call.Ended();
    // Succeeded() is asked first, as Result() is only read from a call that has one. A stale
    // outcome stays silent.
    if (!call.Succeeded() || (!call.Result() && call.Result().end != Outcome::Stale)) Show(std::move(text));
}

void Toast::ShowFailure(const Outcome& outcome, std::string refusal) {
    // Comes first and returns, so a full disk is reported whatever `end` says.
    if (outcome.IsFullDisk())
        return Show(
            Texts::Get("Phone_DiskFull", "La mémoire de ton téléphone est pleine. Libère de la place, puis réessaie."));
    if (outcome.end == Outcome::Offline)
        Show(Texts::Get("LOADING_OFFLINE", "Connexion impossible."), "Online/no_connection");
    if (outcome.end != Outcome::Refused) return;
    Show(!refusal.empty() ? std::move(refusal)
                          : Texts::Get("Wallet_Error", "Impossible pour le moment. Réessaie dans un instant."));
}

}  // namespace Vorlane
