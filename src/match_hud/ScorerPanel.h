#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane::Match::Runtime {

class PionView;

/// The scorer's card, shown beside the pitch during a goal's celebration.
class ScorerPanel : public Component {
public:
    /// `scorer` is null if unknown.
    static ScorerPanel& Show(const PionView* scorer, int scoringSlot, bool attacksRight);
    /// Fades out, then destroys itself.
    void Leave() { leaving = true; }

private:
    void OnFrame() override;
    void Build(const PionView* scorer, int scoringSlot);
    void AddCard(const PionView& scorer, const std::string& name);

    Ref<CanvasGroup> fade;
    float age = 0;  // real seconds
    bool leaving = false;
};

}  // namespace Vorlane::Match::Runtime
