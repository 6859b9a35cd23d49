#pragma once
#include <vector>

#include "ui/SettingControls.h"
#include "ui/Window.h"

namespace Vorlane {

/// "settings": volumes, language, reduced motion and flashes, and links to account, tutorial and privacy.
class SettingsWindow : public Window {
private:
    Frame GetFrame() const override;
    void Build(Rect& page) override;
    void OnDestroyed() override;

    void AddComfort(Rect& page);
    void AddLanguages(Rect& page);
    void HandleAccountChanged();
    void ShowActions();
    void ShowComfort();

    Ref<Switch> reducedMotion, flashes;
    Ref<Rect> actions;
    bool shownSecured = false;  // whether the buttons were built for a secured account
};

}  // namespace Vorlane
