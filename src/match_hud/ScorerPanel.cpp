/*
 * Shows who scored, on a panel that animates itself. Show creates it and has Build add the title
 * and, for a known scorer, the card. OnFrame then fades it in, until Leave switches it to fading
 * out and destroying itself.
 */
#include "match_hud/ScorerPanel.h"

#include <algorithm>

#include "base/Texts.h"
#include "engine/Time.h"
#include "match_scene/MatchCards.h"
#include "match_scene/PionView.h"
#include "ui/GameUi.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {

/// On the side away from the goal, so that the net and the confetti stay visible.
ScorerPanel& ScorerPanel::Show(const PionView* scorer, int scoringSlot, bool attacksRight) {
    Rect& panel = MatchUi::Rect(MatchUi::Hud(), "Buteur du match");
    // The offset is measured from the anchored edge, so its sign flips with the side: 110 inwards
    // from the left, -110 inwards from the right.
    panel.Set(At(attacksRight ? Anchor::Left : Anchor::Right, {330, 560}, {attacksRight ? 110.0f : -110.0f, -75}));
    auto& shown = panel.AddSibling<ScorerPanel>();
    shown.Build(scorer, scoringSlot);
    return shown;
}

void ScorerPanel::Build(const PionView* scorer, int scoringSlot) {
    fade = AddSibling<CanvasGroup>();
    fade->SetBlocksTouches(false);
    // Starts invisible, as OnFrame sets the opacity only from its first call on.
    fade->SetAlpha(0);
    // An own goal is one whose scorer belongs to the side that did not get the point. An unknown
    // scorer gets the ordinary title and no card.
    const bool own = scorer && scorer->ownerSlot != scoringSlot;
    GameUi::Title(*this, "Auteur du but",
                  {.text = own ? Texts::Get("Match_OwnGoal", "CONTRE SON CAMP") : Texts::Get("Match_Scorer", "BUTEUR"),
                   .size = 52,
                   .smallest = 32,
                   .place = At(Anchor::Top, {420, 66}),
                   .color = MatchUi::Gold});
    if (!scorer) return;
    std::string name = MatchCards::Name(scorer->CardId());
    if (name.empty()) name = scorer->PlayerName();
    AddCard(*scorer, name);
}

void ScorerPanel::AddCard(const PionView& scorer, const std::string& name) {
    Rect& area = MatchUi::Rect(*this, "Carte du buteur");
    area.Set(Fill(0, 0, 0, 74));
    auto card = MatchCards::Face(scorer.CardId(), scorer.CardLevel());
    if (!card)
        card = CollectibleCardView::Data{.art = scorer.CardArt(),
                                         .name = name,
                                         .role = std::string(ShortLabel(scorer.role)),
                                         .rarity = MatchCards::Rarity(scorer.CardId()),
                                         .level = std::max(1, scorer.CardLevel()),
                                         .owned = true};
    CollectibleCardView::Create(area, *card);
}

void ScorerPanel::OnFrame() {
    if (leaving) {
        // Starts from the current opacity, so leaving during the fade-in causes no jump; from full
        // it takes 0.18 seconds.
        fade->SetAlpha(fade->Alpha() - Time::RealDelta() / 0.18f);
        if (fade->Alpha() <= 0) Object().Destroy();
        return;
    }
    age += Time::RealDelta();
    const bool still = UiExperiencePreferences::ReducedMotion();
    // Hidden for 0.2 seconds, half visible at 0.275 and full at 0.35, just as the growth from 0.9
    // to 1 ends.
    fade->SetAlpha(still ? 1 : Clamp01((age - 0.2f) / 0.15f));
    Object().SetLocalScale(still ? 1 : 0.9f + 0.1f * SmoothStep(age / 0.35f));
}

}  // namespace Vorlane::Match::Runtime
