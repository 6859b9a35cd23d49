#pragma once
#include <vector>

#include "ranked/MatchGains.h"
#include "ranked/ProgressAnimation.h"
#include "ui/Window.h"

namespace Vorlane {

/// "progress", opened with a MatchGains: shows the rating, experience and money gained in an online match. The first
/// press of its button or of Back skips the animation, the second closes the window.
class ProgressWindow : public Window {
private:
    Frame GetFrame() const override;
    void OnFrame() override;
    void Build(Rect& page) override;
    bool Back() override;

    void AddClub(Rect& block);
    void AddMoney(Rect& block, bool sideBySide);
    void AddCards(Rect& row, bool beside);
    void AddCampaign(Rect& page);
    void Press();
    void Finish();
    bool IsTall() const;
    Vec2 SizeFor(const MatchGains& shown) const;

    MatchGains gains;
    std::vector<Ref<ProgressAnimation>> animations;
    Ref<Button> button;
    float elapsed = 0;
    bool finished = false;
};

}  // namespace Vorlane
