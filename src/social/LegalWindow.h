#pragma once
#include "ui/Window.h"

namespace Vorlane {

/// "legal": the privacy policy ("privacy") or how to have an account deleted ("deletion"). Works offline.
class LegalWindow : public Window {
private:
    Frame GetFrame() const override;
    void Build(Rect& page) override;
    Task<> NameContact(Ref<Label> line);
};

}  // namespace Vorlane
