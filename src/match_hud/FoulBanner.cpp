/*
 * Announces fouls in a banner that sits in the shared notice column. Announce chooses the wording,
 * Arrange fits the plate to it, and Show fades it in, holds it and fades it out; the end of the
 * match or a change of ends cuts this short. Between fouls the banner stays in place with an
 * opacity of 0.
 */
#include "match_hud/FoulBanner.h"

#include "base/Texts.h"
#include "match_hud/FindOrCreateDisplay.h"
#include "match_hud/NoticeColumn.h"
#include "match_hud/PitchCover.h"
#include "ui/GameUi.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

FoulBanner& FoulBanner::Ensure(MatchRunner& runner) {
    return FindOrCreateDisplay<FoulBanner>(runner, "Fautes");
}

void FoulBanner::OnStarted() {
    Build();
    runner->Simulation().FoulCommitted.Add(this, &FoulBanner::Announce);
    runner->Simulation().MatchEnded.Add(this, [this](auto&) { Hide(); });  // no next turn to announce
    runner->Remote().EndsChanged.Add(this, &FoulBanner::Hide);             // the half-time title needs the space
}

void FoulBanner::Build() {
    Plate& box =
        GameUi::Panel(NoticeColumn::Here(), "Bandeau Faute", NoticeColumn::Row({0, 92}), GameUi::Look(Tone::Red));
    banner = box.GetRect();
    group = box.AddSibling<CanvasGroup>();
    group->SetAlpha(0);
    group->SetBlocksTouches(false);
    PitchCover::Over(box, *runner, 0.2f);  // the plate's layers add up
    title = GameUi::Title(box, "Titre", {.text = Texts::Get("Foul_Title", "FAUTE !"), .size = 68});
    line = GameUi::Text(box, "Texte", {.size = 42});
}

void FoulBanner::Announce(int offendingSlot) {
    const bool mine = runner->IsPlayedHere(offendingSlot);
    const MatchSimulation& rules = runner->Simulation();
    const bool timed = rules.Config().endCondition == MatchEndCondition::TotalTime;
    // The wording promises no more than the rules give: a turn won, a turn that depends on the
    // time left in a timed match, or just the foul itself when neither applies.
    if (rules.FoulBringsTurn())
        line->SetText(mine ? Texts::Get("Foul_Local", "Adversaire touché avant le ballon · il gagne un tour")
                           : Texts::Get("Foul_Opponent", "Ton pion touché avant le ballon · tu gagnes un tour"));
    else if (timed && runner->State().matchTimeRemaining > 0)
        line->SetText(mine ? Texts::Get("Foul_LocalLate", "Adversaire touché d'abord · il rejoue s'il a le temps")
                           : Texts::Get("Foul_OpponentLate", "Ton pion touché d'abord · tu rejoues si tu as le temps"));
    else
        line->SetText(mine ? Texts::Get("Foul_LocalLast", "Adversaire touché avant le ballon")
                           : Texts::Get("Foul_OpponentLast", "Ton pion touché avant le ballon"));
    // Has to follow SetText, since it measures the new texts.
    Arrange();
    // An earlier announcement still running would fade out the new one.
    showing.Stop();
    showing = Show();
}

/// Title and text in one row, as wide as the texts need in this language.
void FoulBanner::Arrange() {
    constexpr float Margin = 36, Gap = 26, Edge = 8;
    const float first = title->PreferredSize().x, second = line->PreferredSize().x;
    // With texts 200 and 600 wide, the line starts at 36 + 200 + 26 = 262 and the plate becomes
    // 898 wide. The shift of 4 and the height less 8 together leave the whole edge free at the
    // bottom.
    title->GetRect().Set({{0, 0}, {0, 1}, {0, 0.5f}, {Margin, Edge / 2}, {first, -Edge}});
    line->GetRect().Set({{0, 0}, {0, 1}, {0, 0.5f}, {Margin + first + Gap, Edge / 2}, {second, -Edge}});
    banner->SetWidth(first + second + Gap + 2 * Margin);
}

void FoulBanner::Hide() {
    // Stopped first, or the routine would set the opacity again in its next step.
    showing.Stop();
    group->SetAlpha(0);
}

Routine FoulBanner::Show() {
    const float larger = UiExperiencePreferences::ReducedMotion() ? 0 : 0.25f;
    co_await Animate(FadeSeconds, [this, larger](float k) {
        group->SetAlpha(k);
        // Shrinks from 1.25 to 1, fast at first: halfway it is already at 1.0625. With reduced
        // motion the scale stays 1 and the banner just fades.
        group->Object().SetLocalScale(1 + larger * (1 - k) * (1 - k));
    });
    co_await RealSeconds(HoldSeconds);
    co_await Animate(FadeSeconds, [this](float k) { group->SetAlpha(1 - k); });
}

}  // namespace Vorlane::Match::Runtime
