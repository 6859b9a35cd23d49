#include "match_hud/FoulBanner.h"

#include "base/Texts.h"
#include "match_hud/EnsureForMatch.h"
#include "ui/MatchUi.h"

namespace Vorlane::Match::Runtime {

FoulBanner& FoulBanner::Ensure(MatchRunner& runner) {
    return EnsureForMatch<FoulBanner>(runner, "Fautes");
}

void FoulBanner::OnStarted() {
    if (!runner) runner = Scenes::FindFirst<MatchRunner>();
    Build();
    if (runner) runner->Simulation().FoulCommitted.Add(this, &FoulBanner::Announce);
}

void FoulBanner::Build() {
    Image& box = Ui::Box(
        MatchUi::Hud(), "Bandeau Faute",
        {.place = At(Anchor::Top, {1100, 84}, {0, -170}), .color = MatchUi::Alert.WithAlpha(0.92f), .radius = 48});
    group = MatchUi::Hidden(box);
    line = Ui::Label(box, "Texte",
                     {.size = 38,
                      .smallest = 20,
                      .place = Fill(18),
                      .bold = true,
                      .outline = 0.16f,
                      .outlineColor = Color32(MatchUi::DarkText)});
}

void FoulBanner::Announce() {
    line->SetText(Texts::Get("Match_Foul", "FAUTE : un pion adverse touché avant le ballon. L'autre camp rejoue."));
    showing.Stop();
    showing = Show();
}

Routine FoulBanner::Show() {
    co_await Animate(FadeSeconds, [this](float k) { group->SetAlpha(k); });
    co_await RealSeconds(HoldSeconds);
    co_await Animate(FadeSeconds, [this](float k) { group->SetAlpha(1 - k); });
}

}  // namespace Vorlane::Match::Runtime
