#pragma once
#include <string>

#include "engine/ui/Label.h"

namespace Vorlane {

/// Translates a label that stays when the language changes. Windows don't need it: they are rebuilt.
///
///     LocText::Bind(title, "Settings_Title", "PARAMÈTRES");
class LocText : public Component {
public:
    std::string key, fallback;

    /// Without a fallback, the label's current text is used as the French one. Binding again replaces the key.
    static LocText& Bind(Label& label, std::string key, std::string fallback = "");
    void Apply();

private:
    void OnEnabled() override;
    void OnDisabled() override;
};

}  // namespace Vorlane
