#pragma once
#include <string>

#include "engine/ui/Label.h"

namespace Vorlane {

/// Keeps a label in the player's language, also when that changes while it is shown.
///
///     LocText::Bind(title, "Settings_Title", "PARAMÈTRES");
class LocText : public Component {
public:
    std::string key, fallback;
    std::string before;  // stands in front in every language: a brand's sign

    /// Without a fallback, the label's text is the French one. Binding it again replaces the key.
    static LocText& Bind(Label& label, std::string key, std::string fallback = "");
    void Apply();

private:
    void OnEnabled() override;
    void OnDisabled() override;
};

}  // namespace Vorlane
