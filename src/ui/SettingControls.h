#pragma once
#include <string>

#include "engine/ui/Ui.h"

namespace Vorlane {

class Plate;

/// A toggle with its name on the left. The whole row is the button, so that it is easy to hit.
class Switch : public Component {
public:
    Event<bool> Flipped;  // raised by taps, not by Set()
    bool On() const { return on; }
    void Set(bool on);
    void SetInteractable(bool can);

private:
    friend struct SettingControls;
    void Flip();

    bool on = false;
    Ref<Plate> face, track;
    Ref<Rect> knob;
};

/// Controls for settings, used by the match's menu and the home's.
struct SettingControls {
    static Switch& AddSwitch(Component& parent, std::string name, std::string caption, Place place);
    /// Two sliders for the volumes of music and effects, each with its name and percentage above it.
    static void AddVolumes(Component& parent, Place music, Place effects);
};

}  // namespace Vorlane
