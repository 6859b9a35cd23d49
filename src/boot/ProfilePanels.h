#pragma once
#include <vector>

#include "boot/StartPanel.h"
#include "boot/TeamCardUI.h"
#include "engine/Task.h"

namespace Vorlane {

/// Asks for the player's name.
class NicknamePanel : public StartPanel {
public:
    void GoBack() override;
    /// Clears the name and club chosen so far.
    void StartOver();
    /// Fills in a suggested name if it is valid.
    void Propose(const std::string& name);

private:
    void OnCreated() override;
    Task<> Next();
    Ref<InputField> nickname;
};

/// Lets the player choose a club, then opens the home screen.
class TeamPanel : public StartPanel {
public:
    void GoBack() override;
    void Opened() override;

private:
    void OnCreated() override;
    void ShowChoice();
    void StartPlaying();
    Routine EnterGame();

    std::vector<Ref<TeamCardUI>> cards;
    Ref<TeamCardUI> selected;
    Ref<Button> start;
    bool entering = false;  // the home screen is opening: Back does nothing
};

}  // namespace Vorlane
