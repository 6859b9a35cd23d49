/*
 * Draws the laboratory's controls around the pitch and turns presses into commands for the
 * MatchRunner. OnStarted builds the interface before ShowCard and Say, because both write to
 * labels made there. Test and SetLevel change the shared Trial and then go through Reset, which
 * restarts the match, while the commands on the running match first ask Aiming. The tabs'
 * selectedSide decides whose card is shown and changed, but powers and targets follow the side
 * whose turn it is. OnFrame copies the match's state into the labels, and OnLateFrame keeps the
 * camera inside the frame.
 */
#include "laboratory/LaboratoryBench.h"

#include <algorithm>

#include "base/Format.h"
#include "cards/PowerText.h"
#include "engine/Input.h"
#include "engine/Physics.h"
#include "engine/Renderers.h"
#include "engine/ui/QuickTaps.h"
#include "laboratory/LaboratoryPicker.h"
#include "match_hud/MatchHudView.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/Matches.h"
#include "match_scene/PionView.h"
#include "match_scene/PitchCameraFramer.h"
#include "ui/FadingListEdge.h"
#include "ui/GameUi.h"
#include "ui/PlayerCardLook.h"
#include "ui/SafeAreaFitter.h"
#include "ui/Spotlight.h"
#include "ui/Tabs.h"
#include "ui/Window.h"

namespace Vorlane {

using namespace Match::Runtime;
using Match::MatchState;
using Match::PowerId;

namespace {

constexpr int Order = MatchUi::HudOrder + 40;  // above the match's own displays, below windows
constexpr Color Ground = Color::Hex(0x113D49);
constexpr float ControlsWidth = 742;                 // on the right
constexpr float Left = 44, Top = 156, Bottom = 226;  // from the screen's edges to the pitch's frame

}  // namespace

void LaboratoryBench::OnStarted() {
    // The runner is looked up on the bench's own object, which is where LaboratoryLead::Prepare
    // adds the bench.
    runner = Get<MatchRunner>();
    // The match's own score board is hidden, if there is one, since this interface shows the turn
    // itself.
    if (auto* score = Scenes::FindFirst<MatchHudView>(); score && score->board) score->board->Object().SetActive(false);
    canvas = Ui::Root("Laboratoire UI", Order);
    BuildBackground(*canvas);
    // The background is built on the canvas and covers the whole screen; the texts and controls go
    // into this group, which is fitted to the safe area.
    Rect& safe = Ui::Group(*canvas, "Zone sûre");
    safe.AddSibling<SafeAreaFitter>();
    GameUi::Title(safe, "Titre",
                  {.text = "LABORATOIRE DES CARTES",
                   .size = 66,
                   .place = {{0, 1}, {1, 1}, {0, 1}, {Left + 10, -8}, {-ControlsWidth - Left, 78}},
                   .color = MatchUi::Gold,
                   .align = Align::Left});
    GameUi::Text(safe, "Sous-titre",
                 {.text = "Match local · aucun classement ni récompense · glisse les pions pour tirer",
                  .size = 34,
                  .smallest = 26,
                  .place = {{0, 1}, {1, 1}, {0, 1}, {Left + 12, -86}, {-ControlsWidth - Left - 40, 46}},
                  .color = Color::Hex(0xBFE3E0),
                  .align = Align::Left});
    BuildState(safe);
    BuildCommands(safe);
    // The bench is not a window that could be closed, so going back leaves the match itself.
    Input::ListenToBack(this, Order, [] {
        Matches::Leave();
        return true;
    });
    ShowCard();
    Say("Glisse un pion vers l’arrière pour tirer.");
}

// ---- Building

/// A background with a hole where the pitch shows.
void LaboratoryBench::BuildBackground(Canvas& on) {
    // This rectangle is used twice: as the hole in the background and, in OnLateFrame, as the
    // camera's viewport. Changing its margins moves both together. It hangs on the canvas, so the
    // safe area does not shift it.
    frame = Ui::Group(on, "Cadre du terrain", Fill(Left, Bottom, ControlsWidth, Top));
    auto& ground = Ui::Group(on, "Fond").AddSibling<Spotlight>();
    ground.SetColor(Ground);
    ground.touchable = true;
    ground.glows = false;
    ground.Frame({frame.Get()});
}

void LaboratoryBench::BuildState(Component& safe) {
    // The panel starts 22 above the bottom and is 172 high, so it ends at 194 and stays below the
    // pitch's frame, which starts at 226.
    Plate& panel = GameUi::Hollow(safe, "État", {{0, 0}, {1, 0}, {0, 0}, {Left, 22}, {-ControlsWidth - Left, 172}});
    notice =
        GameUi::Text(panel, "Message", {.size = 40, .smallest = 28, .place = FromTop(10, 64), .color = MatchUi::Gold});
    // Insets the message by 30 on the left and right and keeps the vertical offsets that its place
    // gave it.
    notice->GetRect().SetOffsets({30, notice->GetRect().OffsetMin().y}, {-30, notice->GetRect().OffsetMax().y});
    Rect& row = Ui::Group(panel, "Ligne", {{0, 0}, {1, 0}, {0.5f, 0}, {0, 14}, {-60, 76}});
    turn =
        GameUi::Title(row, "Tour", {.size = 46, .smallest = 30, .place = Share(0, 0, 0.2f, 1), .align = Align::Left});
    for (size_t side : {0, 1}) {
        Rect& gauge = Ui::Group(row, side ? "Essences rouges" : "Essences bleues",
                                side ? Share(0.43f, 0, 0.63f, 1) : Share(0.21f, 0, 0.41f, 1));
        // Each unit takes an equal share of the gauge: if there were 10 units, box 3 would span
        // 0.3 to 0.4. The size of -10 leaves a gap between neighbours.
        constexpr float width = 1.0f / MatchActionHud::Units;
        for (size_t i = 0; i < essences[side].size(); ++i) {
            const float left = width * float(i);
            essences[side][i] =
                Ui::Box(gauge, "Essence",
                        {.place = {{left, 0.5f}, {left + width, 0.5f}, Vec2(0.5f), {0, 0}, {-10, 20}}, .radius = 6});
        }
    }
    // Adds a power's picture and, to its right, a label whose numbers OnFrame fills in. The
    // picture is 68 wide and the label starts at 78, which leaves 10 between them.
    const auto addDuration = [&](PowerId power, float x0, float x1) {
        Ui::Box(row, std::string(CollectionCatalog::WordOf(power)),
                {.place = {{x0, 0.5f}, {x0, 0.5f}, {0, 0.5f}, {0, 0}, {68, 68}},
                 .sprite = PlayerCardLook::PictureOf(power),
                 .keepAspect = true});
        Label& label = GameUi::Text(row, "Durée", {.size = 38, .place = Share(x0, 0, x1, 1), .align = Align::Left});
        label.GetRect().SetOffsets({78, 0}, {0, 0});
        return Ref<Label>(label);
    };
    stones = addDuration(PowerId::StoneField, 0.65f, 0.825f);
    sanctuaries = addDuration(PowerId::ForestSanctuary, 0.825f, 1);
}

void LaboratoryBench::BuildCommands(Component& safe) {
    // The panel is 676 wide and 30 from the right, so it takes 706 of the 742 that the pitch's
    // frame leaves free for it.
    Plate& panel = GameUi::Panel(safe, "Commandes", {{1, 0}, {1, 1}, {1, 0.5f}, {-30, 0}, {676, -40}});
    GameUi::Fabric(panel);
    Rect& page = Ui::Group(panel, "Contenu", Fill(18, 18, 18, 20));
    // Changing the tab only changes which card is shown and edited; the match goes on.
    Ui::Tabs(page, {"CAMP BLEU", "CAMP ROUGE"}, FromTop(0, 96, 8)).Chosen.Add(this, [this](int side) {
        selectedSide = side;
        ShowCard();
    });
    preview = Ui::Group(page, "Aperçu inclinable", {{0, 1}, {0, 1}, {0, 1}, {10, -114}, {250, 375}});
    // The tilt belongs to the holder, so it is added once, while ShowCard replaces the card
    // inside.
    preview->AddSibling<CardHoloTilt>();

    AddChoice(page);
    AddDescription(page);
    AddActions(page);
}

/// The controls beside the card: choose another one, change its level.
void LaboratoryBench::AddChoice(Rect& page) {
    // The column is 290 narrower than the page and ends 8 before its right edge, so it starts at
    // 282, clear of the preview, which ends at 260.
    const auto beside = [](float down, float height) {
        return Place{{0, 1}, {1, 1}, {1, 1}, {-8, -down}, {-290, height}};
    };
    GameUi::Button(page, "CHOISIR UNE CARTE", {.text = "CHOISIR UNE CARTE", .size = 34, .place = beside(134, 120)})
        .Clicked.Add(this, [] { Windows::Open(LaboratoryPicker::WindowName); });
    GameUi::Title(page, "Niveau", {.text = "NIVEAU", .size = 46, .place = beside(286, 56), .color = MatchUi::Gold});
    Rect& levels = Ui::Group(page, "Niveaux", beside(358, 110));
    for (int step : {-1, 1}) {
        auto& button = GameUi::Button(levels, step < 0 ? "NIVEAU −" : "NIVEAU +",
                                      {.text = step < 0 ? "−" : "+",
                                       .size = 60,
                                       .place = At(step < 0 ? Anchor::Left : Anchor::Right, {108, 108})});
        button.AddSibling<QuickTaps>();
        // The level is read when the button is pressed, so each press counts from the current one.
        button.Clicked.Add(this, [this, step] { SetLevel(trial->level + step); });
    }
    level = GameUi::Title(levels, "Valeur", {.size = 72, .smallest = 44, .place = Fill(112, 0, 112, 0)});
}

void LaboratoryBench::AddDescription(Rect& page) {
    // The text fills the space between the preview, which ends 489 below the top, and the power
    // button, which ends 328 above the bottom.
    ScrollView& scroll = Ui::Scroll(page, "Détails", Fill(12, 336, 12, 500));
    FadingListEdge::Add(scroll);
    // The smallest size equals the normal one, so a long text is not shrunk; it wraps and can be
    // scrolled.
    description = GameUi::Text(*scroll.content, "Texte",
                               {.size = 33, .smallest = 33, .vertical = VerticalAlign::Top, .wrap = true});
}

void LaboratoryBench::AddActions(Rect& page) {
    const auto button = [&](const char* text, Place place, Tone tone, float size, void (LaboratoryBench::*press)()) {
        GameUi::Button(page, text, {.text = text, .size = size, .tone = tone, .place = place}).Clicked.Add(this, press);
    };
    // Places a button by its distance from the page's bottom. The rows start at 0, 100 and 206, so
    // heights of 92 leave 8 and 14 between them.
    const auto up = [](float x0, float x1, float from, float height) {
        return Place{{x0, 0}, {x1, 0}, {0.5f, 0}, {0, from}, {-10, height}};
    };
    button("ACTIVER LE POUVOIR", up(0, 1, 206, 122), Tone::Gold, 56, &LaboratoryBench::UsePower);
    button("PASSER LE TOUR", up(0, 0.5f, 100, 92), Tone::Teal, 33, &LaboratoryBench::PassTurn);
    button("10 ESSENCES", up(0.5f, 1, 100, 92), Tone::Teal, 33, &LaboratoryBench::Refill);
    button("PLACER UNE CIBLE", up(0, 0.5f, 0, 92), Tone::Teal, 33, &LaboratoryBench::PlaceTarget);
    button("RÉINITIALISER", up(0.5f, 1, 0, 92), Tone::Teal, 33, &LaboratoryBench::Reset);
}

// ---- Choosing what to test

void LaboratoryBench::Test(const PlayerCard& card) {
    // Only the pointer is kept, so the card must be one that the catalogue holds, as those in the
    // picker are.
    trial->tested[size_t(selectedSide)] = &card;
    Reset();
}

// Levels stay within 1 and MaxLevel: a step up from 100 gives 100 again. The match restarts even
// if the level did not change.
void LaboratoryBench::SetLevel(int to) {
    trial->level = std::clamp(to, 1, Trial::MaxLevel);
    Reset();
}

// The restart comes first, so that the stone field is refreshed for the new match and not for the
// one that just ended.
void LaboratoryBench::Reset() {
    runner->StartMatch();
    runner->Powers().RefreshStoneField();
    ShowCard();
    Say("Terrain réinitialisé. Glisse un pion vers l’arrière pour tirer.");
}

void LaboratoryBench::ShowCard() {
    GameUi::Clear(*preview);
    level->SetText(std::to_string(trial->level));
    // Null in an empty catalogue: the preview then stays empty and the text says that there is no
    // card.
    const PlayerCard* card = trial->tested[size_t(selectedSide)];
    std::string text = "Aucune carte dans le catalogue.";
    if (card) {
        CollectibleCardView::Create(*preview, PlayerCardLook::Data(*card, trial->level, true));
        const std::string power = PowerText::Of(card->power);
        text = power.empty() ? "Aucun pouvoir : teste ses caractéristiques et ses tirs." : power;
        text = card->ShortName() + " · " + CollectionCatalog::RoleName(card->role) + " · NIV. " +
               std::to_string(trial->level) + "\n" + text;
    }
    description->SetText(text);
    // The content gets the height that the text needs at its present width, plus 12. This must
    // follow SetText, or the scroll range would fit the previous card.
    Rect& content = *description->GetRect().ParentRect();
    content.SetHeight(description->PreferredSize(content.Size().x).y + 12);
}

// ---- On the running match

bool LaboratoryBench::Aiming() {
    // Commands are accepted only while a side is aiming. Otherwise this also tells the player to
    // wait, so callers can simply return.
    if (runner->State().phase == Match::MatchPhase::Aiming) return true;
    Say("Attends la fin du mouvement avant d’utiliser cette commande.");
    return false;
}

PionView* LaboratoryBench::TestedPiece() const {
    // Goes by the side whose turn it is, not by the selected tab. The result is null if that side
    // has no card or its card found no position in the line-up, so callers must check it.
    const int side = runner->State().activeSlot;
    const PlayerCard* card = trial->tested[size_t(side)];
    if (!card) return nullptr;
    const auto team = runner->arena->OrderedTeam(side);
    const auto found = std::ranges::find(team, card->id, &PionView::CardId);
    return found == team.end() ? nullptr : *found;
}

void LaboratoryBench::UsePower() {
    if (!Aiming()) return;
    const PionView* piece = TestedPiece();
    if (!piece || piece->Power() == PowerId::None) return Say("La carte du camp actif n’a pas de pouvoir.");
    // Only the phase and the presence of a power are checked beforehand; whether it can be used
    // now is decided by Use, and its answer picks the message.
    const bool used = runner->Powers().Use(piece->pionId);
    Say(used ? "Pouvoir activé : " + piece->PlayerName()
             : "Activation refusée : vérifie les essences, le délai, les cibles ou un effet déjà actif.");
}

void LaboratoryBench::PassTurn() {
    if (Aiming()) runner->PassTurn();
}

void LaboratoryBench::Refill() {
    if (!Aiming()) return;
    runner->Powers().Restore({}, {}, {}, runner->State().turnIndex, false, -1);
    Say("10 essences par camp. Délais d’activation réinitialisés ; les effets actifs conservent leur durée.");
}

void LaboratoryBench::PlaceTarget() {
    // Aiming is asked first, so its message appears while pieces move. Without a tested piece
    // nothing happens.
    if (!Aiming() || !TestedPiece()) return;
    const int side = runner->State().activeSlot;
    const auto others = runner->arena->OrderedTeam(MatchState::Opponent(side));
    // The second opponent is the one that is moved, so a team of fewer than two has no target to
    // offer.
    if (others.size() < 2) return;
    // The bamboo power has a short range, so the target is placed next to the tested piece.
    const Vec3 tested = TestedPiece()->Object().Position();
    // With a radius of 0.5 the step is 1.2, which leaves 0.2 between two pieces of that size. It
    // leads towards the middle line: from z = 3 the target goes to 1.8, from z = -3 to -1.8. At
    // exactly 0 it goes to 1.2.
    const float step = 2 * TestedPiece()->VisualRadius() + 0.2f, middle = tested.z > 0 ? -1 : 1;
    others[1]->Place({tested.x, others[1]->Object().Position().y, tested.z + middle * step});
    // Carries the new position over to the physics at once, so that a power used right after finds
    // the target there.
    Physics::SyncTransforms();
    Say("Un adversaire est placé dans le camp actif pour tester Racines ou Prison de roches.");
}

// ---- Every frame

void LaboratoryBench::OnFrame() {
    const MatchState& state = runner->State();
    const bool blue = state.activeSlot == 0;
    // A turn index of 0 is shown as turn 1.
    turn->SetText(Format("TOUR {0} · {1}", {std::max(state.turnIndex, 1), blue ? "BLEU" : "ROUGE"}));
    turn->SetColor(MatchUi::Essence(state.activeSlot));
    for (int side : {0, 1}) {
        // The whole-number division drops a part of an essence: if one were 100 points, 250 points
        // would light two boxes and leave the others faint.
        const int full = runner->Powers().Essence(side) / Match::PowerEssenceCosts::PointsPerEssence;
        for (int i = 0; i < MatchActionHud::Units; ++i)
            essences[size_t(side)][size_t(i)]->SetColor(MatchUi::Essence(side).WithAlpha(i < full ? 1 : 0.15f));
    }
    // Gives the turns left of a side's sanctuary, and 0 if it has none, if the match is not
    // running or if the count has gone below zero.
    const auto shield = [&](int side) {
        const auto& sanctuary = state.sanctuaries[size_t(side)];
        return sanctuary && state.IsRunning() ? std::max(sanctuary->remaining, 0) : 0;
    };
    stones->SetText(Format("{0} / {1}", {state.stoneOpponentTurnsLeft[0], state.stoneOpponentTurnsLeft[1]}));
    sanctuaries->SetText(Format("{0} / {1}", {shield(0), shield(1)}));
}

/// Fits the camera's viewport into the frame.
void LaboratoryBench::OnLateFrame() {
    Camera* camera = Camera::Main();
    if (!camera) return;
    const auto corners = frame->Corners();
    const Vec2 screen = Screen::Size();
    // The viewport is a share of the screen, so the corners are divided by its size: x = 480 on a
    // screen 1920 wide gives 0.25. Corners 0 and 2 lie opposite each other and span the whole
    // frame.
    const Vec2 from = corners[0] / screen, to = corners[2] / screen;
    const Area hole{from.x, from.y, to.x - from.x, to.y - from.y};
    // Checked every frame, but the camera is framed anew only when the hole has moved, for example
    // after the screen's size changed.
    if (camera->viewport == hole) return;
    camera->viewport = hole;
    if (auto* framer = camera->Get<PitchCameraFramer>()) {
        framer->baseFieldOfView = 1;  // no wider than the pitch needs
        // Comes after the new viewport and field of view are set, so that the framing takes both
        // into account.
        framer->FrameNow();
    }
}

}  // namespace Vorlane
