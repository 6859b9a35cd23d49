/*
 * Builds the rows of a settings screen: switches and volume sliders. A tap on a switch goes from
 * its button to Flip, which redraws through Set and then tells the listeners. A slider passes its
 * value both to the percentage beside its name and to the sound manager, which applies and saves
 * it.
 */
#include "ui/SettingControls.h"

#include <cmath>

#include "base/Texts.h"
#include "ui/GameUi.h"
#include "ui/SoundManager.h"

namespace Vorlane {
namespace {

constexpr float TrackWidth = 126, TrackHeight = 64;
constexpr Color Knob = Color::Hex(0xF7F1E4), KnobShade = Color::Hex(0xD9CDB4);

PlateLook KnobLook(float radius) {
    return {.top = Knob,
            .bottom = KnobShade,
            .edge = Color::Hex(0xA08F74),
            .radius = radius,
            .line = 5,
            .depth = 0,
            .gloss = 0,
            .shadow = 0.2f};
}

// Rounds to the nearest whole number: 0.796 becomes 80 %, and the lowest slider value, 0.0001,
// shows as 0 %.
std::string Percent(float volume) {
    return std::to_string(int(std::lround(volume * 100))) + " %";
}

}  // namespace

// --- switches ---

void Switch::Set(bool to) {
    on = to;
    face->SetLook(GameUi::Look(on ? Tone::Teal : Tone::Dark));
    PlateLook look = GameUi::Look(on ? Tone::Green : Tone::Dark);
    if (!on) look.top = look.bottom = Color::Hex(0x08222B);
    // Half the height as radius gives the track round ends. Without depth, gloss and shadow it
    // looks flat beside the raised row.
    look.radius = TrackHeight / 2, look.line = 5, look.depth = look.gloss = look.shadow = 0;
    track->SetLook(look);
    // The knob is a square as high as the track; with the radius from AddSwitch, 32 of 64, it
    // appears as a circle.
    knob->Set(At(on ? Anchor::Right : Anchor::Left, Vec2(TrackHeight)));
}

void Switch::SetInteractable(bool can) {
    Get<Button>()->SetInteractable(can);
    Object().GetOrAdd<CanvasGroup>().SetAlpha(can ? 1 : 0.55f);
}

void Switch::Flip() {
    // The state changes before the event is raised, so listeners that ask On() get the new value.
    Set(!on);
    Flipped(on);
}

Switch& SettingControls::AddSwitch(Component& parent, std::string name, std::string caption, Place place) {
    Button& button = GameUi::Button(parent, std::move(name), {.tone = Tone::Dark, .place = place});
    auto& made = button.AddSibling<Switch>();
    // The right margin is 126 + 56 = 182. The track takes up 28 + 126 = 154 of it, which leaves a
    // gap of 28 beside the caption.
    GameUi::Text(button, "Texte",
                 {.text = std::move(caption),
                  .size = 38,
                  .smallest = 32,
                  .place = Fill(32, 14, TrackWidth + 56, 4),
                  .align = Align::Left,
                  .wrap = true});
    made.face = button.Get<Plate>();
    made.track = GameUi::Panel(button, "Glissiere", At(Anchor::Right, {TrackWidth, TrackHeight}, {-28, 5}));
    made.knob = GameUi::Panel(*made.track, "Bouton", {}, KnobLook(TrackHeight / 2)).GetRect();
    button.Clicked.Add(&made, &Switch::Flip);
    // Has to come last, since Set draws on the face, track and knob assigned above.
    made.Set(false);
    return made;
}

// --- volumes ---

static Slider& AddVolume(Component& parent, std::string name, std::string caption, float volume, Place place) {
    constexpr float barHeight = 44;
    Rect& row = Ui::Group(parent, std::move(name), place);
    // Name and percentage share this place, one aligned left and the other right, so a long name
    // could run into the number.
    const Place words = Fill(0, barHeight + 36, 0, 0);
    GameUi::Text(row, "Nom", {.text = std::move(caption), .size = 42, .place = words, .align = Align::Left});
    Label& share = GameUi::Text(
        row, "Part",
        {.text = Percent(volume), .size = 42, .place = words, .color = GameUi::LinkColor, .align = Align::Right});

    // The touch area is higher than the bar, so that it is easy to hit.
    const Place reach{{0, 0}, {1, 0}, {0.5f, 0.5f}, {0, 12 + barHeight / 2}, {0, 96}};
    Image& touch = Ui::Box(row, "Curseur", {.place = reach, .color = Color::Clear, .catchesTouches = true});
    auto& slider = touch.AddSibling<Slider>();
    slider.transition = Selectable::Transition::None;
    // The same lower limit as the sound manager's, so the slider can represent the quietest stored
    // level.
    slider.minimum = 0.0001f;
    // The touch area is centred 34 above the row's lower edge, so the bar covers 12 to 56, and the
    // words begin at 80.
    const Place bar{{0, 0.5f}, {1, 0.5f}, {0.5f, 0.5f}, {0, 0}, {0, barHeight}};
    Plate& hollow = GameUi::Hollow(touch, "Rail", bar);
    PlateLook full = GameUi::Look(Tone::Chosen);
    full.radius = barHeight / 2, full.line = 5, full.depth = full.shadow = 0;
    slider.fill = GameUi::Panel(hollow, "Remplissage", Share(0, 0, 1, 1), full).GetRect();
    const Place middle{{0, 0.5f}, {0, 0.5f}, {0.5f, 0.5f}, {0, 0}, {78, 84}};
    slider.handle = GameUi::Panel(hollow, "Poignee", middle, KnobLook(28)).GetRect();
    slider.Changed.Add(&share, [&share](float value) { share.SetText(Percent(value)); });
    // The sound manager's setter is attached after this, in AddVolumes, so that showing the
    // current volume doesn't save it again.
    slider.Set(volume, false);
    return slider;
}

void SettingControls::AddVolumes(Component& parent, Place music, Place effects) {
    auto& sounds = SoundManager::Here();
    AddVolume(parent, "Musique", Texts::Get("Match_Music", "Musique"), sounds.MusicVolume(), music)
        .Changed.Add(&sounds, &SoundManager::SetMusicVolume);
    AddVolume(parent, "Effets", Texts::Get("Match_Effects", "Effets sonores"), sounds.SFXVolume(), effects)
        .Changed.Add(&sounds, &SoundManager::SetSFXVolume);
}

}  // namespace Vorlane
