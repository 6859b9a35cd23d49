/*
 * Covers the profile while nobody has an account, the language setting from choice to next start,
 * and the lookup of languages by name. The services are reached through The<...>, so a second
 * World brings fresh ones, while the text language lies in Texts and outlives both.
 */
#include "player/DataManager.h"

#include "../backend/BackendFixture.h"
#include "backend/GameSave.h"
#include "base/Texts.h"
#include "engine/Preferences.h"
#include "player/LocalizationManager.h"

namespace Vorlane {
namespace {

class DataManagerTests : public ::testing::Test {
protected:
    ~DataManagerTests() override { Texts::SetLanguage("FR"); }

    // Declared before the world, so it is destroyed after it.
    EmptyPhone phone;
    World world;
};

}  // namespace

TEST_F(DataManagerTests, WithoutAnAccountThereIsNoProfile) {
    auto& data = The<DataManager>();
    EXPECT_FALSE(data.ProfilActu());
    EXPECT_FALSE(data.CreateProfile("Zoé", 3));
    EXPECT_FALSE(The<GameSave>().Data().savedProfiles);
}

TEST_F(DataManagerTests, KeepsTheChosenLanguage) {
    auto& languages = The<LocalizationManager>();
    // After German, neither none nor the number 5 may change the text language or the stored name.
    languages.SetLanguage(LangueGames::German);
    languages.SetLanguage(LangueGames::none);
    languages.SetLanguage(LangueGames(5));
    EXPECT_EQ(Texts::Language(), "DE");
    EXPECT_EQ(Preferences::Text("lang"), "German");

    World nextStart;
    const World::Use use(nextStart);
    // Back to French first, so that DE can come only from Init reading the stored choice.
    Texts::SetLanguage("FR");
    The<LocalizationManager>().Init();
    EXPECT_EQ(Texts::Language(), "DE");
}

TEST(LocalizationManager, KnowsLanguagesByNameAndCode) {
    // Case and region do not matter; a language without texts and an empty name both fall back to
    // English.
    for (const auto& [name, language] : {std::pair{"French", LangueGames::French},
                                         {"fr-CA", LangueGames::French},
                                         {"en", LangueGames::English},
                                         {"Spanish", LangueGames::Spanish},
                                         {"es-MX", LangueGames::Spanish},
                                         {"german", LangueGames::German},
                                         {"de", LangueGames::German},
                                         {"Japanese", LangueGames::English},
                                         {"", LangueGames::English}})
        EXPECT_EQ(LocalizationManager::LanguageNamed(name), language) << name;
}

}  // namespace Vorlane
