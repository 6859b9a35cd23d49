/*
 * Keeps a label's text in step with the language: Bind stores a key and applies it at once, and
 * the component applies it again at each language change while it is enabled.
 */
#include "ui/LocText.h"

#include "base/Texts.h"

namespace Vorlane {

LocText& LocText::Bind(Label& label, std::string key, std::string fallback) {
    auto& text = label.Object().GetOrAdd<LocText>();
    text.key = std::move(key);
    // Read before Apply replaces the label's text.
    text.fallback = fallback.empty() ? label.Text() : std::move(fallback);
    text.Apply();
    return text;
}

void LocText::Apply() {
    if (auto* label = Get<Label>(); label && !key.empty()) label->SetText(Texts::Get(key, fallback));
}

void LocText::OnEnabled() {
    Texts::LanguageChanged().Add(this, &LocText::Apply);
    Apply();  // the language may have changed while it was disabled
}

void LocText::OnDisabled() {
    Texts::LanguageChanged().Remove(this);
}

}  // namespace Vorlane
