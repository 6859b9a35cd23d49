/*
 * Breaks the real settings file in one place at a time and checks that reading it fails with a
 * helpful message. Each row of the table holds a text from the file, its replacement and a part of
 * the expected complaint. The loop makes the change, reads the result and searches the message of
 * the SettingsError. At the end the unchanged file must load, which shows that the errors came
 * from the changes.
 */
#include "ServerFixture.h"
#include "base/Text.h"

using namespace Vorlane;

TEST(Settings, ErrorsNameTheLine) {
    // The catalog has to be loaded first, because the settings refer to its items and an unknown
    // one such as xp_tiny is an error. The paths are relative, so the test must run in the
    // directory that contains "content".
    ASSERT_TRUE(CollectionCatalog::Load(*Files::ReadText("content/Collection/Catalogue.json")));
    const std::string good = *Files::ReadText("content/server.json");
    // For example, raising common from 70 to 71 makes the odds 71 + 22 + 6.5 + 1.5 = 101. The last
    // row removes a comma, so the JSON itself can't be read and the message gives only the line.
    const struct {
        std::string what, by, complaint;
    } mistakes[] = {
        {R"("minimum": "1.0.0")", R"("minimum": "latest")", "line 2: versions.minimum must be numbers"},
        {R"("common": 70)", R"("common": 71)", "line 5: draws.odds must add up to 100"},
        {R"("common": 70, "rare": 22, "epic": 6.5, "legendary": 1.5)",
         R"("common": 100, "rare": 0, "epic": 0, "legendary": 0)", "draws.odds must not be common cards only"},
        {R"("pity_limit": 50)", R"("pity_limit": 40)", "draws.pity_limit must be 50"},
        {R"("goal": 10)", R"("gaol": 10)", "matches.gaol isn't a setting"},
        {R"("pions": 5)", R"("pions": 4)", "matches.rules.pions must be 5"},
        {R"("fouls": true)", R"("max_rarity": "rare")", "matches.rules.max_rarity must be left out"},
        {R"("fouls": true)", R"("kingdom": "ongola")", "matches.rules.kingdom must be left out"},
        {R"("fouls": true)", R"("end_condition": "never")", "matches.rules.end_condition must be time"},
        {"player_limbou", "player_nayo", "rewards.welcome must contain exactly one rare card with a power"},
        {R"("id": "Ndzima")", R"("id": "player_limbou")", "rewards.ranked_wins must contain Ndzima"},
        {R"({"pieces": 80},)", "", "daily.gifts must have seven entries"},
        {R"({"pieces": 80})", R"({"pieces": 800})", "daily.gifts[1] must not be worth more than the seventh"},
        {R"({"pieces": 80})", R"({"pieces": 80, "title": "Cadeau"})", "daily.gifts[1] must not have texts"},
        {R"("free_a_day": 1)", R"("free_a_day": 2)", "wheel.free_a_day must be 1"},
        {R"("chance": 26)", R"("chance": 25)", "wheel.prizes must have chances that add up to 100"},
        {R"("id": "xp_small")", R"("id": "xp_tiny")", "wheel.prizes[4] contains the unknown item xp_tiny"},
        {R"("billets": 5})", R"("billets": 5, "pieces": 5})", "wheel.prizes[5] must be one amount or one item"},
        {R"("chance": 6, "jetons")", R"("chance": 1, "jetons")", "wheel.prizes[6] must not be rarer than the last"},
        {R"("billets": 20})", R"("billets": "20"})", "billets has the wrong type"},
        {R"("stage": "semi")", R"("stage": "final")",
         "cup.stages must be group, quarter, semi and final, in this order"},
        {R"("from": 4)", R"("from": 3)", "league.prizes[2] must begin with the rank after the last one"},
        {R"("paid_price": 30,)", R"("paid_price": 30)", "line 39"},
    };
    for (const auto& [what, by, complaint] : mistakes) {
        const std::string bad = Replace(good, what, by);
        // If the file is edited and a text no longer occurs in it, the row would test nothing.
        // This stops with the text that has to be updated.
        ASSERT_NE(bad, good) << what;
        try {
            ServerSettings::Read(bad);
            // Reached only if the broken settings were accepted.
            ADD_FAILURE() << complaint;
        } catch (const SettingsError& e) {
            // The complaint may be just a part of the message, so most rows can leave out the line
            // number.
            EXPECT_NE(std::string(e.what()).find(complaint), std::string::npos) << e.what();
        }
    }
    EXPECT_EQ(ServerSettings::Read(good).wheel.prizes.size(), 8u);
}
