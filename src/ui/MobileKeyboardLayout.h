#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// On a phone held sideways, the soft keyboard covers more than half of the screen. While it is up, the form with the
/// field that is being written in scrolls in what is left above it. Screens needn't do anything for that: a form is
/// whatever is called "Carte" or "Fenêtre", or else the outermost thing that lays out the field.
class MobileKeyboardLayout : public Component {
public:
    /// Once, for all scenes.
    static void Install();

private:
    void OnLateFrame() override;
    Rect* FindForm(const InputField& field) const;
    void Follow(InputField& field, float keyboardHeight);
    void Wrap(Rect& target);
    void LayoutVisibleArea(float keyboardHeight);
    void AlignField();
    void Restore();

    Ref<InputField> focused;
    Ref<Rect> form, viewport, content;
    Ref<ScrollView> scroll;
    bool align = false;  // the field must be scrolled into view
};

}  // namespace Vorlane
