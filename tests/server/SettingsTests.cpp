#include "ServerFixture.h"
#include "base/Text.h"

using namespace Vorlane;

TEST(Settings, ErrorsNameTheLine) {
    ASSERT_TRUE(CollectionCatalog::Load(*Files::ReadText("content/Collection/Catalogue.json")));
    const std::string good = *Files::ReadText("content/server.json");
    const struct {
        std::string what, by, complaint;
    } mistakes[] = {
        {R"("common": 70)", R"("common": 71)", "line 5: odds must add up to 100"},
        {R"("chance": 26)", R"("chance": 25)", "prizes must have chances that add up to 100"},
        {R"("pity_limit": 50)", R"("pity_limit": 40)", "pity_limit must be 50"},
        {R"("id": "xp_small")", R"("id": "xp_tiny")", "4 contains the unknown item xp_tiny"},
        {R"("billets": 5})", R"("billets": 5, "pieces": 5})", "5 must be one amount or one item"},
        {R"("chance": 6, "jetons")", R"("chance": 1, "jetons")", "6 must not be rarer than the last one"},
        {"player_limbou", "player_nayo", "welcome must contain exactly one rare card with a power"},
        {R"({"pieces": 80},)", "", "gifts must have seven entries"},
        {R"("billets": 20})", R"("billets": "20"})", "billets has the wrong type"},
        {R"("paid_price": 30,)", R"("paid_price": 30)", "line 41"},
    };
    for (const auto& [what, by, complaint] : mistakes) {
        const std::string bad = Replace(good, what, by);
        ASSERT_NE(bad, good) << what;
        try {
            ServerSettings::Read(bad);
            ADD_FAILURE() << complaint;
        } catch (const SettingsError& e) {
            EXPECT_NE(std::string(e.what()).find(complaint), std::string::npos) << e.what();
        }
    }
    EXPECT_EQ(ServerSettings::Read(good).wheel.prizes.size(), 8u);
}
