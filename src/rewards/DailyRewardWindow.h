#pragma once
#include <string>

#include "protocol/Rewards.h"
#include "ui/Window.h"

namespace Vorlane {

class Amount;
class Plate;
class Sparks;
class TreasureLight;

/// The daily gifts: today's in a large panel with the button that claims it, and the whole week below.
class DailyRewardWindow : public Window {
private:
    Frame GetFrame() const override { return {.form = Form::Screen}; }
    bool DelaysNotices() const override { return claiming; }
    void Build(Rect& page) override;
    bool Back() override { return claiming; }
    void OnStarted() override;
    void OnFrame() override;
    void OnFocus(bool focused) override;

    void AddHeading(Rect& page);
    void ShowMoney();
    void Render();
    void ShowGift();
    void AddClaimButton(Plate& panel);
    void AddTimer(Plate& panel);
    void ShowWeek();
    void AddDay(int day, const Reward& gift, Place place);
    void AddContent(Plate& tile, int day, const Reward& gift, bool received);
    Place PlaceOf(int day) const;
    std::string ErrorText() const;  // shown instead of StatusText(); empty if there is none
    std::string StatusText() const;

    Task<> Refresh();
    Task<> Claim();
    Routine Celebrate(Reward received);

    Ref<Rect> gift, week;
    Ref<Image> chest;
    Ref<Label> information;
    Ref<Amount> coins, tickets;
    Ref<TreasureLight> light;  // behind the chest
    Ref<Sparks> sparks;
    std::string shownState;  // the state that gift and week were last built from
    bool tall = false, loading = false, claiming = false, readFailed = false, claimFailed = false;
    double nextRefresh = 0;
};

}  // namespace Vorlane
