#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// One team of the next match: crest and name on the edge, its five cards inside.
class MatchSide : public Component {
public:
    static MatchSide& Add(Component& parent, int slot);
    /// `beside`: the teams stand side by side, with crest and name on the upper edge. Otherwise one is above the other,
    /// with crest and name next to the cards.
    void Arrange(bool beside);

private:
    void Build();
    void AddCards();
    void ArrangeBeside();
    void ArrangeRow();

    int team = 0;  // 0: the player's own team
    Ref<Rect> badge, strip, cards;
    Ref<Label> name;
};

}  // namespace Vorlane
