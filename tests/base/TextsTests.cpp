/*
 * Checks how a text is found by its key, with French to fall back on, and how the number before a
 * marker such as (s) picks singular or plural. Table reader and language event are static. The
 * lookup test therefore removes its own reader and listener at the end.
 */
#include "base/Texts.h"

#include <gtest/gtest.h>

using namespace Vorlane;

TEST(Texts, FallBackToFrenchAndFollowTheLanguage) {
    Texts::ReadTable = [](const std::string& code) -> std::optional<std::string> {
        if (code == "DE") return "broken";
        if (code == "FR") return R"({"items":[{"key":"Ball","value":"BALLON"}]})";
        if (code != "EN") return {};
        return R"({"items":[{"key":"Pass","value":"PASS {0}!"},{"key":"Odd","value":"{0} {1}"},{"key":"Void","value":""}]})";
    };
    int told = 0;
    Texts::LanguageChanged().Add([&] { ++told; });
    Texts::SetLanguage("EN");
    EXPECT_EQ(Texts::Get("Pass", "PASSE {0}", {3}), "PASS 3!");
    EXPECT_EQ(Texts::Get("Odd", "PASSE {0}", {3}), "PASSE 3") << "asks for more arguments than there are";
    EXPECT_EQ(Texts::Get("Void", "VIDE"), "VIDE");
    EXPECT_EQ(Texts::Get("Unknown", "PASSE {0}"), "PASSE {0}") << "without arguments, braces are letters";
    // EN has no Ball. With an empty default the French table answers, BALLON; a default that isn't
    // empty, BALLE, comes first.
    EXPECT_EQ(Texts::Get("Ball", ""), "BALLON");
    EXPECT_EQ(Texts::Get("Ball", "BALLE"), "BALLE");
    for (const char* french : {"DE", "FR", "XX"}) {
        Texts::SetLanguage(french);
        EXPECT_EQ(Texts::Get("Pass", "PASSE {0}", {3}), "PASSE 3") << french;
    }
    EXPECT_EQ(Texts::Language(), "FR");
    // One notice for each SetLanguage call: EN, DE, FR, XX.
    EXPECT_EQ(told, 4);
    Texts::LanguageChanged().Clear();
    Texts::ReadTable = nullptr;
}

TEST(Texts, PickSingularOrPlural) {
    EXPECT_EQ(Texts::ChoosePlural("Série de 1 jour(s) · Reviens"), "Série de 1 jour · Reviens");
    EXPECT_EQ(Texts::ChoosePlural("12 jeton(s), 1 jugador(es) y 3 Tag(e)"), "12 jetons, 1 jugador y 3 Tage");
    EXPECT_EQ(Texts::ChoosePlural("Rien (ici) 3"), "Rien (ici) 3");
    EXPECT_EQ(Texts::ChoosePlural("pt(s)", 1) + Texts::ChoosePlural("pt(s)", 2), "ptpts");
}
