#pragma once
#include "ui/Window.h"

namespace Vorlane {

/// "update": this version is too old for online matches. `Subject` is the lowest allowed version, if known.
class UpdateWindow : public Window {
public:
    static constexpr const char* Name = "update";
    static constexpr const char* StorePage =
        "https://play.google.com/store/apps/details?id=com.dorvexa.VorlaneFootball";

private:
    Frame GetFrame() const override;
    void Build(Rect& page) override;
    Task<> Update();

    Ref<Button> update;
};

}  // namespace Vorlane
