/*
 * Shows two kinds of messages during an online match: a plate in the notice column for waiting and
 * an absent opponent, and a full-screen plate for the player's own lost connection. Each frame the
 * first is chosen afresh from the driver, the match and the last reason set, so it needs no call
 * to hide it. The second is built on demand and counts down while reconnectUntil is above zero.
 * Both measure time on the real clock.
 */
#include "online/OnlineNotices.h"

#include <cmath>

#include "base/Texts.h"
#include "engine/Input.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "match_hud/NoticeColumn.h"
#include "match_hud/PitchCover.h"
#include "match_scene/LocalTouchShotSource.h"
#include "match_scene/MatchRunner.h"
#include "online/OnlineDriver.h"
#include "ui/BallRail.h"
#include "ui/GameUi.h"
#include "ui/SafeAreaFitter.h"
#include "ui/Window.h"

namespace Vorlane {

using Match::Runtime::MatchRunner;
using Match::Runtime::NoticeColumn;
using Match::Runtime::PitchCover;

namespace {

constexpr float OneLine = 116;
constexpr float ActionPatience = 0.4f;  // seconds before the player is told that an action is waiting for the server

// Rounds up, so 2.1 seconds left reads 3, and 0 appears only once the moment has come. A moment in
// the past also gives 0.
int SecondsTo(double moment) {
    return std::max(0, int(std::ceil(moment - Time::RealNow())));
}

/// Each sentence on a line of its own.
std::string OneSentencePerLine(std::string text) {
    // Swaps the space for a line break, so the length stays the same and the search can go on
    // right behind it. Only a full stop followed by a space counts: an ellipsis character doesn't
    // split the line.
    for (size_t end = text.find(". "); end != text.npos; end = text.find(". ", end + 2)) text[end + 1] = '\n';
    return text;
}

}  // namespace

/// Not in OnStarted: the connection may be lost before the first frame.
void OnlineNotices::OnCreated() {
    driver = Get<OnlineDriver>();
}

void OnlineNotices::OnStarted() {
    Plate& plate = GameUi::Panel(NoticeColumn::Here(), "Avis en ligne", NoticeColumn::Row({1280, OneLine}),
                                 {.radius = 34, .depth = 6, .golden = true});
    notice = plate.GetRect();
    NoticeColumn::Here().KeepOffBall(*notice);
    PitchCover::Over(plate, *Get<MatchRunner>(), 0.35f);
    Ui::Box(plate, "Image",
            {.place = At(Anchor::Left, {84, 84}, {34, 2}),
             .sprite = Resources::Load<Sprite>("Emotes/impatience"),
             .keepAspect = true});
    text = GameUi::Text(plate, "Texte",
                        {.size = 42, .smallest = 30, .place = Fill(140, 8, 40, 6), .align = Align::Left, .wrap = true});
    // Hidden until Show gets a line, or an empty plate would be there from the start.
    plate.Object().SetActive(false);
}

void OnlineNotices::OnFrame() {
    auto* match = Get<MatchRunner>();
    const auto* touch = match->localSource.Get();
    const bool acts = touch && (touch->PendingShotAge() > 0 || touch->Selected());
    const bool waits = acts && match->MyTurnToAim() && !driver->MayAct(match->State().activeSlot);
    // Only unbroken waiting counts: one frame in which the action is allowed or gone starts again
    // from 0. With frames of 0.15 seconds, the third reaches 0.45 and passes ActionPatience, so
    // short waits show nothing.
    actionWaited = waits ? actionWaited + Time::RealDelta() : 0;
    Show(Line());
    if (reconnectNotice) UpdateReconnecting();
}

// The first condition that holds wins, so the order is the priority: an absent opponent hides the
// waiting reasons, and a slow server comes last. Empty means no notice, as once the match has
// ended.
std::string OnlineNotices::Line() const {
    if (driver->End()) return "";
    if (driver->AwayUntil() > 0 && driver->EndsBeforeForfeit())
        return OneSentencePerLine(
            Texts::Get("Online_OpponentAwayToTheEnd", "Adversaire déconnecté. Le match se joue jusqu'au bout."));
    if (driver->AwayUntil() > 0)
        return OneSentencePerLine(Texts::Get("Online_OpponentAway",
                                             "Adversaire déconnecté. Victoire par forfait dans {0} s.",
                                             {SecondsTo(driver->AwayUntil())}));
    if (waiting == Reason::Saving) return Texts::Get("Adventure_Saving", "Enregistrement du résultat…");
    if (waiting == Reason::Opponent) return Texts::Get("Online_WaitingOpponent", "En attente de l'adversaire…");
    if (actionWaited > ActionPatience) return Texts::Get("Online_WaitingServer", "Un instant, le serveur confirme…");
    return "";
}

void OnlineNotices::Show(const std::string& line) {
    notice->Object().SetActive(!line.empty());
    // Called every frame, but text is measured only when it changes; a countdown does so about
    // once a second. A hidden plate keeps its text and height, so the same line can return as it
    // was.
    if (line.empty() || text->Text() == line) return;
    text->SetText(line);
    // Grows with wrapped text but never below one line: a text 60 high would need 106 and gets
    // 116, one 100 high gets 146.
    notice->SetHeight(std::max(OneLine, text->PreferredSize(text->GetRect().Size().x).y + 46));
}

// ---- The player's own connection

void OnlineNotices::ShowReconnecting(float seconds) {
    grace = seconds;
    reconnectUntil = Time::RealNow() + seconds;
    // A further call while the plate exists only restarts the countdown on it.
    if (!reconnectNotice) BuildReconnectNotice();
    UpdateReconnecting();
}

void OnlineNotices::HideReconnecting() {
    if (reconnectNotice) reconnectNotice->Destroy();
}

/// Covers everything, also the loading curtain: the player can only wait.
void OnlineNotices::BuildReconnectNotice() {
    constexpr int Order = Layers::Curtain + 1;
    Canvas& canvas = Ui::Root("Connexion perdue", Order);
    reconnectNotice = canvas.Object();
    Input::ListenToBack(&canvas, Order, [] { return true; });
    Ui::Box(canvas, "Voile", {.color = {0, 0, 0, 0.62f}, .catchesTouches = true});
    Plate& plate = GameUi::Panel(canvas, "Plaque", At(Anchor::Centre, {1500, 470}), {.radius = 44});
    GameUi::Fabric(plate);
    Ui::Box(plate, "Image",
            {.place = At(Anchor::Left, {310, 310}, {76, 0}),
             .sprite = Resources::Load<Sprite>("UI/Online/no_connection"),
             .keepAspect = true});
    reconnectText =
        GameUi::Text(plate, "Texte",
                     {.size = 64, .smallest = 44, .place = Fill(480, 190, 70, 60), .align = Align::Left, .wrap = true});
    rail = Ui::BallRail(plate, At(Anchor::BottomLeft, {940, 60}, {480, 90}));
}

void OnlineNotices::UpdateReconnecting() {
    if (driver->End() || reconnectUntil <= 0) return;
    reconnectText->SetText(OneSentencePerLine(
        Texts::Get("Online_Reconnecting", "Connexion perdue. Reconnexion… ({0} s)", {SecondsTo(reconnectUntil)})));
    // The share of time left: with 5 of 20 seconds to go, the rail is a quarter full.
    rail->Fill(Clamp01(float(reconnectUntil - Time::RealNow()) / grace));
}

void OnlineNotices::ShowConnectionLost() {
    if (!reconnectNotice) BuildReconnectNotice();
    // Zero stops UpdateReconnecting, which would otherwise replace the final text with the
    // countdown in the next frame.
    reconnectUntil = 0;
    rail->Fill(0);
    reconnectText->SetText(
        OneSentencePerLine(Texts::Get("Online_ConnectionLost", "Connexion perdue. Retour au menu…")));
}

// The reconnect plate has a root canvas of its own, so it is removed explicitly here.
void OnlineNotices::OnDestroyed() {
    HideReconnecting();
}

}  // namespace Vorlane
