#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// One of the two teams of the next match: its crest and name on the edge, its five cards within.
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

    int player = 0;  // 0 is at home
    Ref<Rect> badge, strip, cards;
    Ref<Label> name;
};

}  // namespace Vorlane
