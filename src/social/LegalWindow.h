#pragma once
#include "ui/Window.h"

namespace Vorlane {

/// "legal": what the game keeps of its players ("privacy"), or how they have it deleted ("deletion"). It can be read
/// without a network.
class LegalWindow : public Window {
private:
    Frame Framed() const override;
    void Build(Rect& page) override;
    Task<> NameContact(Ref<Label> line);
};

}  // namespace Vorlane
