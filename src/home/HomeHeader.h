#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

class Amount;

/// Who you are, what you own, and the way to news and settings. Windows below it take its touches away.
class HomeHeader : public Component {
private:
    void OnCreated() override;
    void Build();
    void BuildPlayer();
    void BuildMoney();
    Button& AddIcon(const char* name, const char* picture, float right);
    void ShowPlayer();
    void ShowMoney();
    void ShowNews();
    void FollowWindows();

    Ref<Label> name, points;
    Ref<Image> face, crest;
    Ref<Amount> coins, tickets;
    Ref<Button> bell;
    Ref<CanvasGroup> touches;
};

}  // namespace Vorlane
