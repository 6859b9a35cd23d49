/*
 * Builds a club's card and animates it when it is selected. Add makes the object and Build fills
 * it once: plate, hidden selection mark, crest, texts and button. SetSelected then switches the
 * look and the mark and starts the clock in sinceSelected, which OnFrame advances until the bounce
 * has died away.
 */
#include "boot/TeamCardUI.h"

#include <array>
#include <cmath>

#include "base/Text.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {
namespace {

/// The colours at the card's top and bottom.
std::pair<Color, Color> ColorsOf(Kingdom kingdom) {
    // In the order of the enum.
    constexpr std::array<std::pair<uint32_t, uint32_t>, 11> colors{{{0x42A3A4, 0x216A74},
                                                                    {0x4A93D8, 0x2B5A99},
                                                                    {0xF58D5C, 0xC45027},
                                                                    {0x4AA052, 0x2A6338},
                                                                    {0xC7954C, 0x7F5934},
                                                                    {0x2FA5BC, 0x1A637A},
                                                                    {0xBF5149, 0x77303A},
                                                                    {0x8373C9, 0x4A438D},
                                                                    {0x4B57B8, 0x2A2F7C},
                                                                    {0x3BA58B, 0x205C58},
                                                                    {0x97485A, 0x5A2836}}};
    // The remainder keeps the index inside the table: 11 would give the first pair again.
    const auto& [top, bottom] = colors[size_t(kingdom) % colors.size()];
    return {Color::Hex(top), Color::Hex(bottom)};
}

}  // namespace

TeamCardUI& TeamCardUI::Add(Component& parent, const EquipeData& team, Place place) {
    auto& card = Ui::Group(parent, "Equipe " + team.NomEquipe, place).AddSibling<TeamCardUI>();
    card.Build(team);
    return card;
}

void TeamCardUI::Build(const EquipeData& team) {
    teamId = team.Id;
    const auto [top, bottom] = ColorsOf(team.royaume);
    idle = {.top = top, .bottom = bottom, .edge = {0.6f * bottom.r, 0.6f * bottom.g, 0.6f * bottom.b}, .radius = 34};
    frame = AddSibling<Plate>();
    frame->SetLook(idle);
    GameUi::Fabric(*frame, 0.06f);

    Rect& selection = Ui::Group(*this, "Choisie");
    Rect& face = Ui::Group(selection, "Face", Fill(14, 24, 14, 14));
    face.AddSibling<RectMask>();
    Ui::Group(face, "Rayons").AddSibling<Rays>().SetColor(Color(1, 0.85f, 0.6f, 0.3f));
    // The rays and the tick are both children of this group, so switching it shows or hides them
    // together.
    selectionMark = selection.Object();

    crest = Ui::Box(*this, "Ecusson",
                    {.place = Share(0.08f, 0.4f, 0.92f, 0.94f),
                     .sprite = Resources::Load<Sprite>(team.TeamSprite),
                     .keepAspect = true});
    const std::string name = team.Name();
    // "Lions du Nord" gives the title "LIONS" and the line "du Nord". Without a blank, substr
    // takes the whole name and the second line isn't made.
    const size_t blank = name.find(' ');  // the club's name is the first word, the kingdom is the rest
    GameUi::Title(*this, "Nom",
                  {.text = ToUpper(name.substr(0, blank)), .size = 46, .place = Share(0.04f, 0.235f, 0.96f, 0.4f)});
    if (blank != std::string::npos)
        GameUi::Text(*this, "Royaume",
                     {.text = name.substr(blank + 1), .size = 36, .place = Share(0.04f, 0.1f, 0.96f, 0.25f)});

    PlateLook tick = GameUi::Look(Tone::Green);
    tick.radius = 32, tick.depth = 0, tick.gloss = 0, tick.shadow = 0.3f;
    Plate& round = GameUi::Panel(selection, "Coche", Place{{1, 1}, {1, 1}, {0.5f, 0.5f}, {-12, -14}, {66, 66}}, tick);
    // The two strokes of the tick: a short one turned by -45 degrees and a long one turned by 45.
    for (auto [size, position, turn] : {std::tuple{Vec2(22, 10), Vec2(-11, -5), -45.0f}, {{40, 10}, {8, 2}, 45.0f}})
        Ui::Box(round, "Trait", {.place = At(Anchor::Centre, size, position), .radius = 5})
            .Object()
            .SetLocalRotation(Euler(0, 0, turn));

    // A click just raises the card's own event; the selection changes when SetSelected is called.
    GameUi::MakeButton(*frame).Clicked.Add(this, [this] { Clicked(); });
    // Comes last because it uses the frame, the idle look and the selection mark set above.
    SetSelected(false);
}

void TeamCardUI::SetSelected(bool on) {
    // Works on a copy, so that the golden edge doesn't stay in the idle look.
    PlateLook look = idle;
    look.golden = on;
    frame->SetLook(look);
    selectionMark->SetActive(on);
    if (on) Object().MoveLast();
    sinceSelected = on ? 0 : -1;
    // Also ends a bounce that was cut short. When selecting, OnFrame sets the scale; with reduced
    // motion it stays as it is.
    if (!on) Object().SetLocalScale(1);
}

/// The selected card bounces and stays a little larger.
void TeamCardUI::OnFrame() {
    if (sinceSelected < 0 || UiExperiencePreferences::ReducedMotion()) return;
    sinceSelected += Time::RealDelta();
    // The bounce fades with e^(-7t) and falls below 0.01 after about 0.66 seconds.
    const float left = std::exp(-7 * sinceSelected);
    // This stops the animation from the next frame on. The swing below is then computed from -1,
    // but the last scale leaves it out.
    if (left < 0.01f) sinceSelected = -1;
    const float swing = std::sin(2 * Pi * 3.2f * sinceSelected);
    // Settles at about 1.035. At the first peak, after 0.078 seconds, left is 0.58 and the scale
    // about 1.067.
    Object().SetLocalScale(1 + 0.035f * (1 - left) + (left < 0.01f ? 0 : 0.09f * left * swing));
}

}  // namespace Vorlane
