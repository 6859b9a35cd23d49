#include "match_hud/FoulBanner.h"

#include "base/Texts.h"
#include "match_hud/EnsureForMatch.h"
#include "ui/GameUi.h"

namespace Vorlane::Match::Runtime {

FoulBanner& FoulBanner::Ensure(MatchRunner& runner) {
    return EnsureForMatch<FoulBanner>(runner, "Fautes");
}

void FoulBanner::OnStarted() {
    if (!runner) runner = Scenes::FindFirst<MatchRunner>();
    Build();
    if (!runner) return;
    runner->Simulation().FoulCommitted.Add(this, &FoulBanner::Announce);
    runner->Simulation().MatchEnded.Add(this, [this](auto&) { Hide(); });  // nobody plays again
}

void FoulBanner::Build() {
    Plate& box =
        GameUi::Panel(MatchUi::Hud(), "Bandeau Faute", At(Anchor::Top, {700, 176}, {0, -128}), GameUi::Look(Tone::Red));
    group = box.AddSibling<CanvasGroup>();
    group->SetAlpha(0);
    group->SetBlocksTouches(false);
    GameUi::Title(box, "Titre",
                  {.text = Texts::Get("Foul_Title", "FAUTE !"), .size = 100, .place = Fill(20, 60, 20, 8)});
    line = GameUi::Text(box, "Texte", {.size = 42, .smallest = 30, .place = Fill(20, 16, 20, 104)});
}

void FoulBanner::Announce(int offendingSlot) {
    const MatchContext& context = runner->Context();
    const bool mine = offendingSlot == context.localSlot || context.opponentKind == OpponentKind::LocalHotSeat;
    line->SetText(mine ? Texts::Get("Foul_Local", "L'adversaire rejoue") : Texts::Get("Foul_Opponent", "Tu rejoues"));
    showing.Stop();
    showing = Show();
}

void FoulBanner::Hide() {
    showing.Stop();
    group->SetAlpha(0);
}

Routine FoulBanner::Show() {
    co_await Animate(FadeSeconds, [this](float k) {
        group->SetAlpha(k);
        group->Object().SetLocalScale(1 + 0.25f * (1 - k) * (1 - k));
    });
    co_await RealSeconds(HoldSeconds);
    co_await Animate(FadeSeconds, [this](float k) { group->SetAlpha(1 - k); });
}

}  // namespace Vorlane::Match::Runtime
