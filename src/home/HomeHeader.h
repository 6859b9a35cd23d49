#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

class Amount;

/// The home's header: the player, their money, news and settings. It ignores touches while a panel or a full-screen
/// window is open.
class HomeHeader : public Component {
private:
    void OnCreated() override;
    void Build();
    void BuildPlayer();
    void BuildMoney();
    Button& AddIcon(const char* name, const char* picture, float right);
    void ShowPlayer();
    void ShowMoney();
    void ShowBadge();
    void UpdateTouches();

    Ref<Label> name, points;
    Ref<Image> face, crest;
    Ref<Amount> coins, tickets;
    Ref<Button> bell;
    Ref<CanvasGroup> touches;
};

}  // namespace Vorlane
