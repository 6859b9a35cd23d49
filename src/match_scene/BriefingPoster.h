#pragma once
#include <array>

#include "engine/ui/Ui.h"
#include "match_scene/MatchPlan.h"

namespace Vorlane::Match::Runtime {

/// The poster on the curtain: title, both sides with their crests and players, and the rules.
class BriefingPoster : public Component {
public:
    static BriefingPoster& Build(Component& parent);

    /// For a plan with a poster. The players drop in anew each time.
    void Dress(const MatchPlan& plan);

private:
    static constexpr int Places = 5;
    struct Side {
        Ref<Label> name, note;
        Ref<Image> crest, division;
        std::array<Ref<Rect>, Places> places;
    };

    void OnEnabled() override;
    void OnFrame() override;
    void BuildGround();
    void BuildTitle();
    void BuildSide(int slot);
    void BuildRules();
    void DressSide(int slot, const Poster::Half& side, bool own);
    void PutCard(Rect& place, const Poster::Card& card, int index, int slot);

    Ref<Image> ribbon, rulesStrip;
    Ref<Label> title, rules;
    Ref<Rect> versus;
    std::array<Side, 2> sides;
    float since = 0;
};

}  // namespace Vorlane::Match::Runtime
