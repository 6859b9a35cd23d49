#pragma once
#include <vector>

#include "boot/StartPanel.h"
#include "boot/TeamCardUI.h"
#include "engine/Task.h"

namespace Vorlane {

/// The name that opponents will see.
class NicknamePanel : public StartPanel {
public:
    void GoBack() override;
    /// Another newcomer: nothing is chosen.
    void StartOver();
    /// A name to begin with, unless it would be refused.
    void Propose(const std::string& name);

private:
    void OnCreated() override;
    Task<> Next();
    Ref<InputField> nickname;
};

/// The club, and on to the pitch.
class TeamPanel : public StartPanel {
public:
    void GoBack() override;
    void Opened() override;

private:
    void OnCreated() override;
    void Select(TeamCardUI& card);
    void ShowChoice();
    void StartPlaying();
    Routine EnterPitch();

    std::vector<Ref<TeamCardUI>> cards;
    Ref<TeamCardUI> selected;
    Ref<Button> start;
    bool entering = false;  // no way back any more
};

}  // namespace Vorlane
