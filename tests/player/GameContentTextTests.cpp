/*
 * Checks how French texts from the server are shown in another language: Translate handles titles
 * and sentences, Prize handles rewards with an amount. Both fall back to the French original when
 * they find no match. The text table is replaced by a small English one for the test.
 */
#include "player/GameContentText.h"

#include <gtest/gtest.h>

#include "base/Json.h"
#include "base/Texts.h"

using namespace Vorlane;

TEST(GameContentText, TranslatesTheServersFrenchTexts) {
    // ReadTable is shared by the whole process, so the old reader is kept and put back at the end.
    const auto before = std::exchange(Texts::ReadTable, [](const std::string&) -> std::optional<std::string> {
        return R"json({"items":[{"key":"Content_CycleWelcome","value":"Welcome"},
                                {"key":"Content_DailyTitle","value":"{0} · Day {1} of 7"},
                                {"key":"Content_Coins","value":"{0} coins"},
                                {"key":"Content_Tokens","value":"{0} token(s)"},
                                {"key":"Wheel_Xp","value":"XP card · {0}"}]})json";
    });
    Texts::SetLanguage("EN");
    // The title and the day are translated apart and joined by the pattern. Day 8 of 7 is out of
    // range, and Wheel_Title is a key rather than a French text, so both stay whole.
    for (const auto& [source, text] : {std::pair{"Bienvenue", "Welcome"},
                                       {"Bienvenue · Jour 3 sur 7", "Welcome · Day 3 of 7"},
                                       {"Bienvenue · Jour 8 sur 7", "Bienvenue · Jour 8 sur 7"},
                                       {"Wheel_Title · Jour 3 sur 7", "Wheel_Title · Jour 3 sur 7"}})
        EXPECT_EQ(GameContentText::Translate(source), text);
    // The second argument is a key to use when the sentence itself is unknown; if the table lacks
    // the key too, the French stays.
    EXPECT_EQ(GameContentText::Translate("Une nouvelle phrase", "Content_CycleWelcome"), "Welcome");
    EXPECT_EQ(GameContentText::Translate("Texte d'un serveur plus récent", "Content_Newer"),
              "Texte d'un serveur plus récent");
    // The amount is taken over as written, with its space. The table has one form per text, hence
    // "1 coins", and a text without an amount is left alone.
    for (const auto& [source, text] : {std::pair{"1 000 pièces", "1 000 coins"},
                                       {"1 pièce", "1 coins"},
                                       {"12 jetons de tirage", "12 token(s)"},
                                       {"Carte XP · 400", "XP card · 400"},
                                       {"Carte XP: 40", "XP card · 40"},
                                       {"des pièces", "des pièces"},
                                       {"", ""}})
        EXPECT_EQ(GameContentText::Prize(source), text);
    Texts::ReadTable = before;
    Texts::SetLanguage("FR");
}
