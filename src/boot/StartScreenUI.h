#pragma once
#include <string>

#include "engine/Routine.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

class StartPanel;

/// The start screen, for players without a club or who are signed out: log in, or choose a name and a club. It shows
/// one panel at a time; each panel opens the next one.
class StartScreenUI : public Component {
public:
    /// `direction`: 1 from the right, -1 from the left, 0 without a transition. Makes the panel if it doesn't exist
    /// yet.
    template <class P>
    P& Show(int direction) {
        P* panel = page->Object().GetInChildren<P>(Include::Inactive);
        if (!panel) panel = &AddPage().AddSibling<P>();
        Enter(*panel, direction);
        return *panel;
    }

    /// Does nothing while the panel waits for the server.
    void GoBack();

    std::string nickname;  // accepted by the server
    int club = 0;          // chosen so far

private:
    void OnStarted() override;
    Rect& AddPage();
    void Enter(StartPanel& next, int direction);
    Routine Slide(Ref<StartPanel> panel, float from);

    Ref<Rect> page;
    Ref<StartPanel> current;
    Routine sliding;
};

}  // namespace Vorlane
