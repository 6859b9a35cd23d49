#pragma once
#include <string>

#include "boot/StartScreenUI.h"
#include "ui/GameUi.h"

namespace Vorlane {

/// One page of the start screen, usually a form with a line for errors.
class StartPanel : public Component {
public:
    /// Called each time the panel is shown.
    virtual void Opened() { ShowMessage(""); }
    virtual void GoBack() {}
    /// Position and opacity during the transition. The panel only takes touches at full opacity.
    void SlideTo(float offset, float alpha);

    void ShowMessage(const std::string& text, bool error = true);

protected:
    StartScreenUI& Screen() const { return *Object().GetInParents<StartScreenUI>(); }
    void AddBackButton();
    Rect& AddCard(std::string title, Vec2 size);

    /// Goes back to the first panel, after another phone has deleted the account or changed its password.
    void ReturnToChoice();

    // Each of these adds a part below the last one.
    InputField& AddField(Component& form, std::string name, std::string placeholder);
    Button& AddAction(Component& form, std::string name, std::string text, Tone tone = Tone::Gold,
                      std::shared_ptr<Sprite> icon = {}, float size = 54);
    Button& AddLink(Component& form, std::string name, std::string text);
    Label& AddText(Component& form, std::string name, std::string text, float height);
    Label& AddMessage(Component& form);
    void PlaceNextAt(float y) { nextTop = y; }

private:
    Place PlaceNext(float height, float inset);
    Ref<Label> message;
    float nextTop = 0;  // where the next part starts, in units from the form's upper edge
};

}  // namespace Vorlane
