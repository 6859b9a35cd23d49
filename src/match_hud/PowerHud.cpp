/*
 * Offers the power of the selected piece as a card with a panel that slides in from the right. In
 * each frame OnFrame() follows the selection, slides the tray and checks for a long press; the
 * panel and the rings on the grass are redone when the compared state has changed. A tap uses the
 * power or starts the choice of an ally, and the simulation's PowerArmed event sends the card
 * flying to its piece. The routines in moving and the activating flag settle who controls the
 * card, so that Slide() and an animation don't both move it.
 */
#include "match_hud/PowerHud.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "base/Easing.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "cards/PowerText.h"
#include "engine/Renderers.h"
#include "engine/Time.h"
#include "match_hud/FindOrCreateDisplay.h"
#include "match_hud/PitchCover.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/LocalTouchShotSource.h"
#include "match_scene/MatchCards.h"
#include "match_scene/Matches.h"
#include "match_scene/PionView.h"
#include "match_scene/PowerTargets.h"
#include "ui/GameUi.h"
#include "ui/SafeAreaFitter.h"
#include "ui/SoundManager.h"

namespace Vorlane::Match::Runtime {

namespace {

constexpr Vec2 CardSize{228, 342}, PanelSize{372, 204};
constexpr Vec2 PanelPlace{-20, 170};    // its lower right corner, from the screen's
constexpr float RoomBesideGoal = 2200;  // from this screen width on, the card doesn't cover the goal
constexpr Vec2 ExplanationPlace{-410, 176};
constexpr float Away = 460;     // distance to the right that hides it
constexpr float LongPress = 1;  // seconds; shorter touches use the power

/// For heldFor, until the finger is lifted.
constexpr float OnlyRests = -std::numeric_limits<float>::infinity();

}  // namespace

PowerHud& PowerHud::Ensure(MatchRunner& runner) {
    return FindOrCreateDisplay<PowerHud>(runner, "Pouvoirs");
}

void PowerHud::OnStarted() {
    Build();
    runner->ShotPreview.Add(this, [this](PionView*, float power) {
        pulling = power > 0;
        // A negative infinity stays what it is however much time is added, so this touch can't
        // become a long press. CheckLongPress() sets it to 0 once the finger is lifted.
        if (pulling) heldFor = OnlyRests;
    });
    runner->Simulation().PowerArmed.Add(this, &PowerHud::HandlePowerUsed);
}

// ---- Building

void PowerHud::Build() {
    Rect& safe = Ui::Group(MatchUi::Hud(), "Zone sûre des pouvoirs");
    safe.AddSibling<SafeAreaFitter>();
    tray = Ui::Group(safe, "Carte Pouvoir");
    group = tray->AddSibling<CanvasGroup>();
    group->SetAlpha(0);
    group->SetBlocksTouches(false);
    BuildPanel(*tray);

    // The pivot in the middle makes the card grow, turn and spin around its centre. The box itself
    // is transparent; the picture is the face that FillCard() puts on it.
    Image& target = Ui::Box(
        *tray, "Carte", {.place = At(Anchor::BottomRight, CardSize).WithPivot({0.5f, 0.5f}), .color = Color::Clear});
    card = target.GetRect();
    const auto addButton = [this](Graphic& place) {
        auto& button = place.AddSibling<Button>();
        button.transition = Selectable::Transition::None;
        button.Clicked.Add(this, &PowerHud::HandleTap);
        return Ref<Button>(button);
    };
    cardButton = addButton(target);
    panelButton = addButton(*panel);
    // Kept because the face is a separate picture: Slide() has to pass this cover's opacity on to
    // it.
    cardCover = PitchCover::Over(target, *runner, 0.5f);  // dark pictures need more than the default
    PitchCover::Over(*panel, *runner, 0.2f);              // its layers add up, and its texts hide much already
}

void PowerHud::BuildPanel(Component& parent) {
    panel = GameUi::Panel(parent, "Pouvoir", At(Anchor::BottomRight, PanelSize, PanelPlace));
    powerName = GameUi::Text(*panel, "Nom", {.size = 38, .smallest = 28, .place = Fill(18, 134, 18, 12)});
    for (size_t i = 0; i < price.size(); ++i)
        price[i] = Ui::Box(*panel, "Essence " + std::to_string(i + 1), {.radius = 7});
    advice =
        GameUi::Title(*panel, "Consigne", {.size = 42, .smallest = 32, .place = Fill(12, 16, 12, 104), .wrap = true});

    Plate& box = GameUi::Panel(parent, "Explication", At(Anchor::BottomRight, {1160, 360}, ExplanationPlace));
    // Both sizes are equal so that long texts don't shrink; FillCard() fits the box's height to
    // them instead.
    explanation = GameUi::Text(
        box, "Texte", {.size = 38, .smallest = 38, .place = Fill(40, 32, 40, 24), .align = Align::Left, .wrap = true});
    box.Object().SetActive(false);
}

// ---- Which piece is offered

bool PowerHud::CanOffer(const PionView& pion) const {
    // Powers that can't be used for another reason are still offered, so that Advice() can tell
    // the player why.
    return runner->MyTurnToAim() && runner->Powers().StatusOf(pion) != PowerStatus::NotNow;
}

bool PowerHud::Ready(const PionView& pion) const {
    return runner->Powers().StatusOf(pion) == PowerStatus::Ready;
}

void PowerHud::OnFrame() {
    // During the flight FlyToPiece() alone moves the card, and the offered piece must not change
    // under it.
    if (!activating) {
        FollowSelection();
        Slide();
    }
    CheckLongPress();
    const MatchState& state = runner->State();
    // What the panel and the rings depend on has to show up in this comparison, or they would keep
    // outdated contents.
    const ShownState now{state.turnIndex,
                         runner->Simulation().ShotIndex(),
                         runner->Powers().Essence(state.activeSlot),
                         runner->Powers().Chooser(),
                         runner->MyTurnToAim() && Matches::Lead().MayAct(state.activeSlot),
                         activating,
                         offered.Get()};
    if (now == shown) return;
    shown = now;
    // Closes a card whose piece can no longer be offered, for instance when the turn to aim is
    // over.
    if (offered && !activating && !CanOffer(*offered)) Offer(nullptr);
    RefreshMarks();
    FillPanel();
}

/// The card stays when the player lets go of the piece or chooses whom a sanctuary protects. A tap on the pitch closes
/// it.
void PowerHud::FollowSelection() {
    const LocalTouchShotSource* touch = runner->localSource;
    PionView* selected = touch ? touch->Selected() : nullptr;
    const bool mayClose = offered && !selected && runner->Powers().Chooser() < 0;
    if (mayClose && touch && touch->TappedBesideOwn(offeredAt)) Offer(nullptr);
    if (!runner->MyTurnToAim()) early = {};
    // Offers a piece that was picked up too soon. The exchange empties early, so this happens
    // once.
    if (early && CanOffer(*early)) Offer(std::exchange(early, {}).Get());
    // Acts on changes alone; otherwise a card that was closed would come back while its piece is
    // still selected.
    if (selected == lastSelected.Get()) return;
    lastSelected = selected;
    // While somebody to protect is being chosen, a selected piece must not replace the card.
    if (!selected || selected == offered.Get() || runner->Powers().Chooser() >= 0) return;
    Offer(CanOffer(*selected) ? selected : nullptr);
    // If the lead doesn't let the piece's side act yet, the piece is remembered for a later frame,
    // until the turn to aim ends.
    early = Matches::Lead().MayAct(selected->ownerSlot) ? nullptr : selected;
}

// ---- The card

void PowerHud::Offer(PionView* pion) {
    // Turning over makes sense between two pieces with the card mostly in view; otherwise the new
    // face appears at once.
    const bool turns = offered && pion && presence > 0.5f;
    offered = pion;
    offeredAt = Time::RealNow();
    // A finger that already rests on the card must not open the explanation of the new one.
    heldFor = OnlyRests;
    // The old face stays in place, so the card still shows something while it slides out.
    if (!pion) return;
    moving.Stop();
    // A stopped animation can leave the card narrowed, so its scale is restored.
    card->Object().SetLocalScale(1);
    if (turns)
        moving = TurnOver();
    else
        FillCard(*pion);
}

Routine PowerHud::TurnOver() {
    co_await Animate(0.1f, [this](float k) { card->Object().SetLocalScale({1 - k, 1, 1}); });
    // The face changes while the card has no width. The offer may have been withdrawn during the
    // wait, as Offer(nullptr) doesn't stop this routine.
    if (offered) FillCard(*offered);
    co_await Animate(0.12f, [this](float k) { card->Object().SetLocalScale({k, 1, 1}); });
}

void PowerHud::FillCard(const PionView& pion) {
    if (face) face->Object().Destroy();
    auto data = MatchCards::Face(pion.CardId(), pion.CardLevel());
    // For a piece without card data, a plain face is made from its own picture and name.
    if (!data) data = CollectibleCardView::Data{.art = pion.CardArt(), .name = pion.PlayerName(), .owned = true};
    // The power comes from the piece in play, whatever the card data says.
    data->power = int(pion.Power());
    face = CollectibleCardView::Create(*card, *data);
    powerName->SetText(PowerText::Title(pion.Power()));
    const std::string text = PowerText::Of(pion.Power());
    explanation->SetText(text.empty() ? Texts::Get("Power_Generic", "Pouvoir prêt.") : text);
    // Measured at the text's present width; the extra 64 covers its insets of 32 and 24 with 8 to
    // spare.
    explanation->GetRect().ParentRect()->SetHeight(explanation->PreferredSize(explanation->GetRect().Size().x).y + 64);
    shown = {};  // fills the panel anew
}

/// Of its middle: over the panel, or where this would cover the right goal's keeper, above that one.
Vec2 PowerHud::CardPlace() const {
    constexpr float Gap = 12, KeeperTop = 56;  // above the screen's middle
    const float bottom =
        tray->Size().x < RoomBesideGoal ? tray->Size().y / 2 + KeeperTop : PanelPlace.y + PanelSize.y + Gap;
    // On a wide screen the lower edge is 170 + 204 + 12 = 386 and the middle 557, at x = -134. On
    // a narrow one with a tray 1080 high they are 596 and 767.
    return {PanelPlace.x - CardSize.x / 2, bottom + CardSize.y / 2};
}

void PowerHud::Slide() {
    constexpr float PerSecond = 5;
    const bool hidesGoal = tray->Size().x < RoomBesideGoal;
    const bool wanted = offered && !(pulling && hidesGoal);  // don't cover the goal while the player aims
    // The whole way takes 0.2 s, and a change of mind reverses it from where it stands.
    presence = MoveTowards(presence, wanted ? 1 : 0, PerSecond * Time::RealDelta());
    const float eased = EaseOut(presence);
    tray->SetPosition({Away * (1 - eased), 0});
    group->SetAlpha(eased);
    if (face) face->Get<CollectibleCardView>()->SetOpacity(cardCover->Opacity());
    // Taps count from a presence above 0.6, so a card that has barely appeared can't be hit by
    // accident.
    group->SetBlocksTouches(offered && presence > 0.6f);
    // The running routine sets the card's position or scale itself.
    if (moving.Running()) return;
    card->SetPosition(CardPlace());
    if (offered) card->Object().SetLocalScale(1 + 0.02f * std::sin(3 * Time::RealNow()));
}

/// Shows the cost as one cell per essence; those that the side can already pay are lit.
void PowerHud::FillPanel() {
    // A panel that slides out keeps its last contents, and during the flight the advice has to
    // stay blank.
    if (!offered || activating) return;
    constexpr float Spacing = 50, Widest = 38;
    const int cost = PionPower::For(offered->Power()).EssenceCost();
    // Up to six cells stand 50 apart; ten are squeezed to 33 and become 25 wide. A free power
    // counts as 1 here to avoid a division by zero, and shows no cells.
    const float step = std::min(Spacing, 330 / float(std::max(cost, 1)));
    // Fractions are dropped, so a partly saved essence isn't lit.
    const int saved = runner->Powers().Essence(offered->ownerSlot) / PowerEssenceCosts::PointsPerEssence;
    for (int i = 0; i < int(price.size()); ++i) {
        Image& cell = *price[size_t(i)];
        cell.Object().SetActive(i < cost);
        cell.GetRect().Set(
            At(Anchor::Centre, {std::min(step - 8, Widest), 22}, {(float(i) - float(cost - 1) / 2) * step, 14}));
        cell.SetColor(i < saved ? MatchUi::Essence(offered->ownerSlot) : MatchUi::EmptyEssence);
    }
    const bool ready = Ready(*offered);
    advice->SetText(Advice(*offered));
    advice->SetColor(ready ? MatchUi::Gold : GameUi::WarningInk);
}

/// How to use the power, or why it can't be used now.
std::string PowerHud::Advice(const PionView& pion) const {
    // Comes before the status, since the piece that is choosing needs this prompt whatever its
    // status is.
    if (runner->Powers().Chooser() == pion.pionId) return Texts::Get("Power_ChooseAlly", "CHOISIS QUI PROTÉGER");
    switch (runner->Powers().StatusOf(pion)) {
        case PowerStatus::Ready: return Texts::Get("Power_Tap", "TOUCHE LA CARTE");
        case PowerStatus::Bound: return Texts::Get("Power_Bound", "PION IMMOBILISÉ");
        case PowerStatus::BonusShot: return Texts::Get("Power_BonusShot", "TIR BONUS : SANS POUVOIR");
        case PowerStatus::StillActive: return Texts::Get("Power_StillThere", "DÉJÀ ACTIF");
        case PowerStatus::NoTarget:
            return pion.Power() == PowerId::Roots ? Texts::Get("Power_NobodyInHalf", "AUCUN ADVERSAIRE DANS TON CAMP")
                                                  : Texts::Get("Power_NobodyNear", "AUCUN ADVERSAIRE À PORTÉE");
        case PowerStatus::CoolingDown: {
            const int rest = runner->Powers().Cooldown(pion.pionId);  // counts both sides' turns
            // Halved and rounded up to count the player's own turns: a rest of 3 or 4 gives 2, and
            // 1 gives 1.
            return Texts::ChoosePlural(Texts::Get("Power_Recharge", "RECHARGE : {0} COUP(S)", {(rest + 1) / 2}));
        }
        default: return Texts::Get("Power_NoEssences", "ESSENCES INSUFFISANTES");
    }
}

// ---- Rings on the grass

void PowerHud::RefreshMarks() {
    const int chooser = runner->Powers().Chooser();
    const bool aims = runner->MyTurnToAim();
    const auto targets =
        offered && !activating ? PowerTargets::Targets(runner->arena, offered) : std::vector<PionView*>();
    constexpr Color Protectable{0.35f, 1, 0.55f}, Threatened{1, 0.25f, 0.2f};
    for (PionView& pion : Living(runner->arena->pions)) {
        // The rings have two meanings. During a choice they mark the active side's other pieces
        // that can be protected; otherwise they mark the targets of the offered power, and ready
        // pieces get their own mark.
        const bool choice = aims && chooser >= 0;
        pion.ShowPowerMark(!choice && aims && Ready(pion));
        const bool ally = pion.ownerSlot == runner->State().activeSlot && pion.pionId != chooser;
        const bool hit = std::ranges::find(targets, &pion) != targets.end();
        pion.ShowPowerTarget(choice ? ally : hit, choice ? Protectable : Threatened);
    }
}

// ---- Long press and tap

/// A thumb that stays there while another finger chooses or pulls a piece only holds the phone, and reads nothing.
void PowerHud::CheckLongPress() {
    const bool held = offered && !activating && (cardButton->Pressed() || panelButton->Pressed());
    heldFor = held ? heldFor + Time::RealDelta() : 0;
    Rect& box = *explanation->GetRect().ParentRect();
    const bool explain = heldFor >= LongPress;
    // Touches the box only when its state changes.
    if (box.Object().ActiveSelf() != explain) box.Object().SetActive(explain);
}

/// Whether the finger on the card has neither read it nor pulled for a piece that another one holds, or has just held.
/// Taps may slide.
static bool Tapped(const LocalTouchShotSource* pitch) {
    const Touch* touch = Input::Handled();
    // A click that comes without a touch has no duration or path to judge.
    if (!touch) return true;
    const bool holds = pitch && pitch->Mode() != LocalTouchShotSource::AimMode::None;
    // While a piece is held the limit is halved, because a moving finger is then more likely to be
    // pulling. On a screen 1080 high it is about 49 pixels instead of 97.
    const float slide = holds ? 0.045f : 0.09f;  // shares of the screen's height
    // The time limit equals that of the long press, so a touch that opened the explanation doesn't
    // use the power too.
    return touch->at - touch->landedAt < LongPress &&
           Length(touch->position - touch->landed) <= slide * Screen::Size().y;
}

void PowerHud::HandleTap() {
    if (!Tapped(runner->localSource) || activating || !offered) return;
    const Touch* touch = Input::Handled();
    if (touch && touch->landedAt < offeredAt) return;  // another finger has changed the card meanwhile
    const bool choosing = offered->Power() == PowerId::ForestSanctuary;
    // A sanctuary first needs an ally to protect, so the tap just begins the choice; other powers
    // are used at once. A refusal shakes the card.
    const bool done = choosing ? runner->Powers().BeginChoice(offered->pionId) : runner->Powers().Use(offered->pionId);
    if (!done) {
        moving.Stop();
        moving = ShakeCard();
    } else if (choosing) {
        SoundManager::Here().PlaySFX("ui_click");
    }
}

/// Called when a power is used: a sanctuary by a touch on the pitch, all others by a tap on the card.
void PowerHud::HandlePowerUsed(const PowerCommand& command) {
    // Powers of other pieces, including the opponent's, leave the card alone.
    if (!offered || offered->pionId != command.pionId || activating) return;
    moving.Stop();
    moving = FlyToPiece();
}

Routine PowerHud::ShakeCard() {
    SoundManager::Here().PlaySFX("ui_error");
    co_await Animate(0.3f, [this](float k) {
        // The swing starts at up to 14 units and dies away as k reaches 1.
        card->SetPosition(CardPlace() + Vec2{(1 - k) * 14 * std::sin(40 * k), 0});
    });
    card->SetPosition(CardPlace());
}

std::optional<Vec2> PowerHud::PieceOnCard() const {
    const Camera* camera = Camera::Main();
    if (!camera || !offered) return {};
    return card->ToLocal(Vec2(camera->WorldToScreen(offered->Object().Position())));
}

/// Shows the power's name in large letters.
Routine PowerHud::ShowPowerName(std::string name) {
    // The name of an earlier power may still be fading.
    if (largeName) largeName->Object().Destroy();
    // Placed beside the tray, not in it, so that it doesn't fade or move with the card.
    largeName = GameUi::Title(*tray->ParentRect(), "Annonce",
                              {.text = ToUpper(name),
                               .size = 130,
                               .place = At(Anchor::Centre, {1500, 170}, {0, 240}),  // above the ball and the card
                               .color = MatchUi::Gold});
    co_await Animate(0.25f, [this](float k) {
        largeName->SetAlpha(k);
        largeName->Object().SetLocalScale(1 + 0.5f * (1 - k) * (1 - k));
    });
    co_await RealSeconds(0.6f);
    co_await Animate(0.25f, [this](float k) { largeName->SetAlpha(1 - k); });
    largeName->Object().Destroy();
}

/// The card grows, then flies to its piece, spinning.
Routine PowerHud::FlyToPiece() {
    constexpr float Swollen = 1.3f;
    // Only the end of this routine clears the flag, so it must not be stopped midway. Offer(),
    // HandleTap() and HandlePowerUsed() don't get that far while it is set.
    activating = true;
    // Slide() no longer updates the face, which may have been translucent over a piece.
    if (face) face->Get<CollectibleCardView>()->SetOpacity(1);
    group->SetBlocksTouches(false);
    SoundManager::Here().PlaySFX("ui_confirm");
    naming = ShowPowerName(powerName->Text());
    advice->SetText("");
    Image& wave = Ui::Box(*card, "Onde", {.place = Fill(-20), .color = MatchUi::Gold, .sprite = Ui::Ring()});
    // With a card of 228 by 342 this is 34.2 to the left and 51.3 up, half of what it gains in
    // size. Its right and lower edges stay put.
    const Vec2 inwards = card->Size() * (Swollen - 1) / 2.0f * Vec2(-1, 1);  // keeps the larger card on screen
    co_await Animate(0.35f, [=, this, ring = Ref(wave)](float k) {
        const float grown = std::sin(k * Pi / 2);
        card->Object().SetLocalScale(1 + (Swollen - 1) * grown);
        card->SetPosition(CardPlace() + inwards * grown);
        if (!ring) return;
        ring->SetAlpha(1 - k);
        ring->Object().SetLocalScale(1 + 1.2f * k);
    });
    wave.Object().Destroy();
    // At full size the card's local units match those of its position; at 1.3 the measured way
    // would come out too short.
    card->Object().SetLocalScale(1);
    // Without a camera the card shrinks where it is.
    const Vec2 way = PieceOnCard().value_or(Vec2(0));
    co_await Animate(0.35f, [=, this](float k) {
        card->SetPosition(CardPlace() + inwards + way * (k * k));
        // Ends at 0.12 of its size after one and a half turns. The square of k makes the flight
        // start slowly and speed up.
        card->Object().SetLocalScale(Swollen - 1.18f * k * k);
        card->Object().SetLocalRotation(Euler(0, 0, -540 * k * k));
        group->SetAlpha(1 - Clamp01((k - 0.7f) / 0.3f));
    });
    // The card is invisible by now, so it can return to its place unseen. The flag comes last and
    // hands it back to Slide().
    offered = nullptr;
    presence = 0;
    card->SetPosition(CardPlace());
    card->Object().SetLocalScale(1);
    card->Object().SetLocalRotation(NoTurn);
    activating = false;
}

}  // namespace Vorlane::Match::Runtime
