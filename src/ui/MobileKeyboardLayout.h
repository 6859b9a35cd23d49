#pragma once
#include "engine/ui/Ui.h"

namespace Vorlane {

/// In landscape, the soft keyboard covers more than half of the screen. While it is open, the form around the focused
/// field scrolls in the space above it. Screens need no code for this: the form is the nearest parent named "Carte",
/// "Card", "Fenêtre" or "Window", or else the outermost layout group.
class MobileKeyboardLayout : public Component {
public:
    /// Call once; it serves all scenes.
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
