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
    /// A slider with its name and percentage above it.
    static Slider& AddVolume(Component& parent, std::string name, std::string caption, float volume, Place place);
};

}  // namespace Vorlane
