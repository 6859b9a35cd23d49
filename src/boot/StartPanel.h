#pragma once
#include <string>

#include "boot/StartScreenUI.h"
#include "ui/GameUi.h"

namespace Vorlane {

/// One step of the start screen. Most are a form on a card, with a line for what went wrong.
class StartPanel : public Component {
public:
    /// Each time it is shown.
    virtual void Opened() { Say(""); }
    virtual void GoBack() {}
    /// Where it stands while it comes in. It answers to touches once it is there.
    void SlideTo(float offset, float alpha);

    void Say(const std::string& text, bool error = true);

protected:
    StartScreenUI& Screen() const { return *Object().GetInParents<StartScreenUI>(); }
    void AddBackButton();
    Rect& AddCard(std::string title, Vec2 size);

    /// Another phone has deleted the account meanwhile, or given it a new password. The first panel tells of a
    /// deletion.
    void ChooseAnew();

    // The parts of a form, one below the other.
    InputField& AddField(Component& form, std::string name, std::string placeholder);
    Button& AddAction(Component& form, std::string name, std::string text, Tone tone = Tone::Gold,
                      std::shared_ptr<Sprite> icon = {});
    Button& AddLink(Component& form, std::string name, std::string text);
    Label& AddText(Component& form, std::string name, std::string text, float height);
    Label& AddMessage(Component& form);
    /// The next part begins there, from the form's upper edge.
    void BeginAt(float y) { below = y; }

private:
    Place Next(float height, float inset);
    Ref<Label> message;
    float below = 0;
};

}  // namespace Vorlane
