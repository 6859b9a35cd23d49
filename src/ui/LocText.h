#pragma once
#include <string>

#include "engine/ui/Label.h"

namespace Vorlane {

/// Translates a label, and updates it when the language changes.
///
///     LocText::Bind(title, "Settings_Title", "PARAMÈTRES");
class LocText : public Component {
public:
    std::string key, fallback;
    std::string before;  // prefix in every language, such as a brand's sign

    /// Without a fallback, the label's current text is used as the French one. Binding again replaces the key.
    static LocText& Bind(Label& label, std::string key, std::string fallback = "");
    void Apply();

private:
    void OnEnabled() override;
    void OnDisabled() override;
};

}  // namespace Vorlane
