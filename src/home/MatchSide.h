#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// One team of the next match: crest and name on the edge, its five cards inside.
class MatchSide : public Component {
public:
    static MatchSide& Add(Component& parent, int slot);
    /// `besideOther`: half of the width, with crest and name on the upper edge. Otherwise a full row, with both beside
    /// the cards.
    void Arrange(bool besideOther);

private:
    void Build();
    void AddCards();
    void ArrangeBeside();
    void ArrangeRow();

    int player = 0;  // 0: home side
    Ref<Rect> badge, strip, cards;
    Ref<Label> name;
};

}  // namespace Vorlane
