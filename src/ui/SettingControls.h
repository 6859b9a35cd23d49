#pragma once
#include <string>

#include "engine/ui/Ui.h"

namespace Vorlane {

class Plate;

/// Something that is on or off, with its name on the left: a whole button, so that it is easily hit.
class Switch : public Component {
public:
    Event<bool> Flipped;  // by a finger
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

/// What settings are made of, in the match's menu as in the home's.
struct SettingControls {
    static Switch& AddSwitch(Component& parent, std::string name, std::string caption, Place place);
    /// Name and percentage above a thick bar.
    static Slider& AddVolume(Component& parent, std::string name, std::string caption, float volume, Place place);
};

}  // namespace Vorlane
