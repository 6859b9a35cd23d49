/*
 * Listens for armed powers and shows those of players who aren't played on this device in a banner
 * of the notice column. HandlePower() filters the commands and drops repeats, Present() fills the
 * banner and sets age to 0, and OnFrame() fades it by that age. An age of Seconds or more means
 * that nothing is shown, which is also the state that Reset() restores before each match.
 */
#include "match_hud/OpponentPowerAnnouncement.h"

#include <algorithm>

#include "base/Texts.h"
#include "cards/PowerText.h"
#include "engine/Time.h"
#include "match_hud/FindOrCreateDisplay.h"
#include "match_hud/NoticeColumn.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/MatchCards.h"
#include "match_scene/PionView.h"
#include "match_scene/looks/PowerTint.h"
#include "ui/GameUi.h"

namespace Vorlane::Match::Runtime {

OpponentPowerAnnouncement& OpponentPowerAnnouncement::Ensure(MatchRunner& runner) {
    return FindOrCreateDisplay<OpponentPowerAnnouncement>(runner, "Annonces adverses");
}

void OpponentPowerAnnouncement::OnStarted() {
    Build();
    // Has to follow Build(), as it writes to the banner and its group.
    Reset();
    runner->Simulation().PowerArmed.Add(this, &OpponentPowerAnnouncement::HandlePower);
    runner->MatchStarting.Add(this, &OpponentPowerAnnouncement::Reset);
}

void OpponentPowerAnnouncement::Build() {
    Plate& panel = GameUi::Panel(NoticeColumn::Here(), "Pouvoir adverse", NoticeColumn::Row({700, 116}));
    banner = panel.GetRect();
    group = panel.AddSibling<CanvasGroup>();
    group->SetBlocksTouches(false);
    accent = Ui::Box(panel, "Élément", {.place = At(Anchor::Left, {94, 94}, {12, 4}), .radius = 20});
    portrait = Ui::Box(*accent, "Joueur qui active", {.place = Fill(5), .keepAspect = true});
    GameUi::Text(panel, "Annonce",
                 {.text = Texts::Get("OpponentPower_Title", "POUVOIR ADVERSE ACTIVÉ"),
                  .size = 32,
                  .place = Fill(122, 66, 20, 10),
                  .color = GameUi::WarningInk,
                  .align = Align::Left});
    detail = GameUi::Text(panel, "Pouvoir",
                          {.size = 44, .smallest = 32, .place = Fill(122, 14, 20, 44), .align = Align::Left});
}

void OpponentPowerAnnouncement::HandlePower(const PowerCommand& command) {
    if (runner->IsPlayedHere(command.playerSlot)) return;
    // The set covers one turn: a command with another turn index empties it before the lookup.
    if (std::exchange(seenTurn, command.turnIndex) != command.turnIndex) seen.clear();
    // The same piece and power are announced once per turn; another power of that piece still gets
    // its banner.
    if (seen.insert({command.pionId, int(command.power)}).second) Present(command);
}

void OpponentPowerAnnouncement::Present(const PowerCommand& command) {
    const PionView* pion = runner->arena->FindPion(command.pionId);
    const std::string who = pion ? MatchCards::Name(pion->CardId()) : "", power = PowerText::Title(command.power);
    detail->SetText(who.empty() ? power : who + " · " + power);
    constexpr float BesideText = 142, Shortest = 700, Longest = 1000;
    // 142 is the text's left inset of 122 plus 20 on the right. A text 800 wide gives a banner of
    // 942; one of 500 would give 642 and gets 700.
    const float needed = BesideText + detail->PreferredSize().x;
    banner->SetWidth(std::clamp(needed, Shortest, Longest));
    accent->SetColor(PowerTint(command.power));
    portrait->SetSprite(pion ? pion->CardArt() : nullptr);
    // Without a piece or its picture the image is switched off and the tinted box stands alone.
    portrait->SetEnabled(pion && pion->CardArt());
    // A power that comes while the banner is up replaces its text and restarts the fade.
    age = 0;
    banner->Object().SetActive(true);
}

void OpponentPowerAnnouncement::OnFrame() {
    if (age >= Seconds) return;
    const MatchPhase phase = runner->State().phase;
    if (phase == MatchPhase::Goal || phase == MatchPhase::Resetting || phase == MatchPhase::Finished) return Reset();
    age += Time::RealDelta();
    // Rises over the first 0.14 s and falls over the last 0.3 s: half visible at 0.07 s and again
    // at 2.55 s.
    group->SetAlpha(std::min(Clamp01(age / 0.14f), Clamp01((Seconds - age) / 0.3f)));
    if (age >= Seconds) banner->Object().SetActive(false);
}

void OpponentPowerAnnouncement::Reset() {
    seen.clear();
    seenTurn = -1;
    age = Seconds;
    group->SetAlpha(0);  // the next notice may be drawn once before OnFrame fades it in
    banner->Object().SetActive(false);
}

}  // namespace Vorlane::Match::Runtime
