/*
 * Checks that a label bound to a text key changes with the language, and that an inactive label
 * catches up when it is enabled again.
 */
#include "ui/LocText.h"

#include <gtest/gtest.h>

#include "base/Texts.h"
#include "engine/World.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

TEST(LocText, FollowsTheLanguageAlsoWhenEnabledAgain) {
    // Answers every language with its own code as the value of "Ja", so a label's text tells which
    // language filled it.
    const auto before = std::exchange(Texts::ReadTable, [](const std::string& code) -> std::optional<std::string> {
        return R"({"items":[{"key":"Ja","value":")" + code + R"("}]})";
    });
    Texts::SetLanguage("FR");
    World world;
    Label& label = Ui::Label(Ui::Root("Page", 1), "Texte", {.text = "OUI"});
    LocText::Bind(label, "Missing");
    EXPECT_EQ(label.Text(), "OUI");
    LocText::Bind(label, "Ja");
    world.Step(0.1f);
    Texts::SetLanguage("DE");
    EXPECT_EQ(label.Text(), "DE");
    label.Object().SetActive(false);
    Texts::SetLanguage("ES");
    EXPECT_EQ(label.Text(), "DE");
    label.Object().SetActive(true);
    EXPECT_EQ(label.Text(), "ES");
    Texts::ReadTable = before;
    Texts::SetLanguage("FR");
}

}  // namespace Vorlane
