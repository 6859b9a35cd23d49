/*
 * Tests the collection, card and formation windows together with the services behind them.
 * CollectionService holds what the server confirmed, SquadDraft the squad being edited, and
 * CollectionCatalog the items that exist. Tests change one of these through taps, server hooks or
 * an altered catalogue, then check the windows and the stored squad. The later tests look at the
 * stadium floors with a real renderer and at the formations by calculation alone. Catalogue and
 * display size are shared state, so whoever changes them sets them back.
 */
#include <thread>

#include "ScreenFixture.h"
#include "collection/CollectionRoom.h"
#include "engine/Renderers.h"
#include "engine/Texture.h"
#include "match_setup/MatchMedia.h"
#include "match_setup/SkinModels.h"
#include "player/ResourceDownloads.h"
#include "player/SquadDraft.h"
#include "shop/ShopRoom.h"
#include "ui/FormationPitch.h"
#include "ui/List.h"

namespace Vorlane {
namespace {

class CollectionTest : public ScreenTest {
protected:
    CollectionTest() {
        RegisterCollectionWindows();
        SignIn();
    }
    // For xp_small this sends "items":[{"id":"xp_small","qty":1}]. The client learns of the grant
    // through the following read, which is waited for.
    void GrantItem(const std::string& item) {
        Grant(R"("items":[{"id":")" + item + R"(","qty":1}])");
        Finish(The<CollectionService>().ReadAgain());
    }
    /// Replaces a text in the catalogue until the test ends.
    void ChangeCatalogue(const std::string& from, const std::string& to) {
        // Starts from the original text, so a second call drops the first change. The first
        // occurrence alone is replaced. A failed ASSERT leaves just this helper, and the test goes
        // on with the old catalogue.
        std::string changed = catalogue;
        ASSERT_NE(changed.find(from), changed.npos);
        CollectionCatalog::Load(changed.replace(changed.find(from), from.size(), to));
    }
    void TearDown() override {
        // Windows hold pointers to catalogue items, as the card list does, so they are closed
        // before the items are replaced.
        Windows::CloseAll();
        Wait(0.5f);
        CollectionCatalog::Load(catalogue);
    }

    const std::string catalogue = *Resources::Text("Collection/Catalogue.json");
    // Five cards owned out of all players in the catalogue, as the window writes it.
    const std::string ownedCards = "5/" + std::to_string(CollectionCatalog::Players().size());
};

TEST_F(CollectionTest, ShowsAllCardsAndLoadsOnlyVisiblePictures) {
    Windows::Open("collection");
    Wait(0.5f);
    EXPECT_TRUE(Shows(ownedCards));
    const std::string first = The<SquadDraft>().Cards().front();
    // A weak pointer observes the picture without keeping it loaded, so expired() tells whether
    // the window still uses it.
    const std::weak_ptr<Sprite> face = Resources::Borrow(CollectionCatalog::FindPlayer(first)->icon);
    if (face.expired()) GTEST_SKIP() << "the resources aren't built";

    auto* cards = Scenes::FindFirst<ListView>();
    // Position 0 is the far end of the list and 1 its start, where the squad's cards are.
    // Scrolling away must release the first card's picture.
    cards->Object().GetInChildren<ScrollView>()->SetPosition({0, 0});
    Wait(0.5f);
    EXPECT_TRUE(face.expired());
    cards->Object().GetInChildren<ScrollView>()->SetPosition({0, 1});
    Wait(0.5f);
    EXPECT_TRUE(Scenes::Find("Tuile " + first));
    Picture("collection");
}

TEST_F(CollectionTest, CountsATapWhileTheServerAnswers) {
    Windows::Open("collection");
    Wait(0.8f);
    // Measured before the reload, as a finger stays in place even if the tiles are rebuilt under
    // it.
    const Vec2 card = Middle(*Scenes::Find("Tuile " + The<SquadDraft>().Cards().front())->Get<Rect>());
    InputSource::Touch(1, TouchPhase::Began, card);
    ASSERT_TRUE(Finish(The<CollectionService>().Refresh()));
    Wait(0.05f);
    InputSource::Touch(1, TouchPhase::Ended, card);
    Wait(0.1f);
    EXPECT_TRUE(Windows::Find("card"));
}

TEST_F(CollectionTest, DiscardsAnIncompleteSquadWithAMessage) {
    Windows::Open("collection");
    Wait(0.3f);
    auto& draft = The<SquadDraft>();
    const auto saved = draft.Cards();
    // Four of five cards remain. Closing now must drop the draft and return to the saved squad.
    draft.Remove(*CollectionCatalog::FindPlayer(saved[3]));
    EXPECT_TRUE(draft.Unsaved());
    Windows::Top()->Close();
    Wait(0.5f);
    EXPECT_TRUE(Shows("Équipe incomplète : les changements ne sont pas enregistrés."));
    EXPECT_EQ(draft.Cards(), saved);
}

TEST_F(CollectionTest, SavesSwappedPlayersAndFormationsAtOnce) {
    const auto& mine = The<CollectionService>();
    Windows::Open("formation");
    Wait(0.5f);
    // A copy, while mine is a reference that follows each change. The same list is therefore still
    // available at the end for comparison.
    const auto before = mine.Squad();
    Tap(CollectionCatalog::FindPlayer(before[1])->ShortName());
    Tap(CollectionCatalog::FindPlayer(before[4])->ShortName());
    Wait(0.2f);
    EXPECT_EQ(mine.Squad()[1], before[4]);
    EXPECT_EQ(mine.Squad()[4], before[1]);
    Tap("2-2 C");
    Wait(0.2f);
    EXPECT_EQ(mine.Formation(), "2-2 C");
    Picture("formation");

    server->Hook("delay", R"({"seconds":3})");  // changes don't wait for the last one
    Tap("2-2 A");
    Tap(CollectionCatalog::FindPlayer(before[1])->ShortName());
    Tap(CollectionCatalog::FindPlayer(before[4])->ShortName());
    Wait(7);
    // Reads the state back from the server, so the checks below don't just confirm what the client
    // assumed. The two taps above have undone the first swap, and the button "2-2 A" is stored as
    // "2-2".
    ASSERT_TRUE(Finish(The<CollectionService>().Refresh()));
    EXPECT_EQ(mine.Formation(), "2-2");
    EXPECT_EQ(mine.Squad(), before);
}

TEST_F(CollectionTest, NamesDontCoverFacesInCompactFormations) {
    Display::Resize(1200, 900);
    Windows::Open("formation");
    Wait(0.5f);
    Press("Disposition 3-1 C");
    Wait(0.5f);
    const auto corners = [](const char* player, const char* part) {
        return Windows::Top()->Object().FindDeep(player)->FindDeep(part)->Get<Rect>()->Corners();
    };
    // The y axis points up: the lower edge of one player's name must lie above the upper edge of
    // the other player's face.
    EXPECT_GT(corners("Poste 2", "Nom")[0].y, corners("Poste 1", "Face")[2].y);
    Display::Resize(1600, 720);
}

TEST_F(CollectionTest, KeepsTheSelectedPlayerAfterAReload) {
    Windows::Open("formation");
    Wait(0.5f);
    const auto before = The<CollectionService>().Squad();
    Tap(CollectionCatalog::FindPlayer(before[1])->ShortName());
    // The reload arrives between the two taps of a swap, and the hint shows that the first tap
    // still counts.
    ASSERT_TRUE(Finish(The<CollectionService>().Refresh()));
    EXPECT_TRUE(Shows("Touche le joueur avec qui l'échanger, ou le même pour annuler."));
}

TEST_F(CollectionTest, ShowsLoadingThenAnErrorWithoutAServer) {
    server->Hook("down", R"({"seconds":60})");
    Windows::Open("collection");
    Wait(0.3f);
    EXPECT_TRUE(Shows("Chargement de ta collection..."));
    Wait(30);
    EXPECT_TRUE(Shows("Serveur injoignable. Vérifie ta connexion."));
    // An unknown collection must not look like an empty one or like a list of cards the player
    // lacks.
    EXPECT_FALSE(Scenes::Find("Tuile player_leko"));
    Picture("unknown-collection");
    Wait(95);  // the server is back after 30 s, the next attempt follows within a minute
    EXPECT_TRUE(Shows(ownedCards)) << "reloaded automatically once the server is back";
}

TEST_F(CollectionTest, ListsTheSquadFirstThenByRarity) {
    Windows::Open("collection");
    Wait(0.5f);
    const auto& cards = Scenes::FindFirst<List<const CollectionItem*>>()->Items();
    ASSERT_EQ(cards.size(), CollectionCatalog::Players().size());
    for (size_t i = 0; i < cards.size(); ++i) {
        EXPECT_EQ(The<SquadDraft>().Contains(cards[i]->id), i < 5);
        // The order starts anew behind the squad, so index 5 isn't compared with the last squad
        // card. Index 0 has no predecessor.
        if (i != 0 && i != 5) EXPECT_LE(cards[i - 1]->rarity, cards[i]->rarity) << i;
    }
    Tap("BALLONS");
    Windows::Top()->Close();
    Wait(0.5f);
    Windows::Open("collection");
    Wait(0.3f);
    EXPECT_TRUE(Scenes::Find("Tuile ball_lune")) << "the shelf that was open before";
}

TEST_F(CollectionTest, ReportsAFailedSaveAfterTheWindowHasClosed) {
    const auto& mine = The<CollectionService>();
    ASSERT_TRUE(Finish(The<CollectionService>().Refresh()));
    const auto squad = mine.Squad();
    // The answer comes a second later, when the window is already closed, so the message can't
    // depend on it.
    server->Hook("delay", R"({"seconds":1})");
    for (const char* window : {"formation", "collection"}) {
        server->Hook("fail", R"({"procedure":"squad_set","how":"400"})");
        Windows::Open(window);
        Wait(0.5f);
        // Comparing two const char* would compare addresses, hence the string.
        if (window == std::string("formation")) {
            Tap("2-2 C");
        } else {
            // Taking a card out and putting it back leaves five, so closing saves the squad
            // instead of reporting it as incomplete.
            The<SquadDraft>().Remove(*CollectionCatalog::FindPlayer(squad[1]));
            The<SquadDraft>().Add(*CollectionCatalog::FindPlayer(squad[1]));
        }
        Windows::Top()->Close();
        Wait(1.5f);
        EXPECT_TRUE(Shows("Équipe non enregistrée. Vérifie ta connexion.")) << window;
        EXPECT_NE(mine.Formation(), "2-2 C");
        // Without a pause, the first round's message could still be visible and satisfy the check
        // of the second.
        Wait(5);
    }
}

TEST_F(CollectionTest, RebuildsOnceWhenThePhoneUnfolds) {
    for (const char* window : {"collection", "formation"}) {
        Windows::Open(window);
        Wait(0.5f);
        const auto narrow = Scenes::FindFirst<ScrollView>()->Get<Rect>()->Size();
        Display::Resize(1200, 900);
        Wait(0.1f);
        // The Ref turns false when its object is destroyed. It therefore shows both that the next
        // frames keep the new view and that the next resize replaces it.
        const Ref<ScrollView> built = Scenes::FindFirst<ScrollView>();
        EXPECT_NE(built->Get<Rect>()->Size(), narrow) << window;
        Wait(0.1f);
        EXPECT_TRUE(built) << "rebuilt once, not in every frame";
        Display::Resize(1600, 720);
        Wait(0.1f);
        EXPECT_FALSE(built) << window;
    }
}

TEST_F(CollectionTest, CardWindowShowsTheUnsavedSquad) {
    Windows::Open("collection");
    Wait(0.5f);
    // The window must follow the draft: the count drops to 4 and returns to 5 although neither
    // state has been saved.
    Windows::Open("card", The<SquadDraft>().Cards()[2]);
    Wait(0.5f);
    Tap("RETIRER");
    Tap("POUVOIR & DÉTAILS");
    EXPECT_TRUE(Shows("ÉQUIPE 4 / 5"));
    Wait(0.4f);
    Tap("AJOUTER À L'ÉQUIPE");
    EXPECT_TRUE(Shows("ÉQUIPE 5 / 5"));
}

TEST_F(CollectionTest, FailedSaveNamesAMissingDownload) {
    Grant(R"("items":[{"id":"player_zibi","qty":1}])");
    ASSERT_TRUE(Finish(The<CollectionService>().Refresh()));
    // Puts the card into a resource pack that isn't on the phone. This happens after the refresh,
    // so the player already owns the card when its pictures are missing.
    ChangeCatalogue("\"player_zibi\",", R"("player_zibi", "resourcePackId": "far",)");
    auto squad = The<CollectionService>().Squad();
    squad[1] = "player_zibi";
    The<CollectionService>().SetSquad(squad);
    Wait(0.3f);
    EXPECT_TRUE(Shows("Équipe non enregistrée : une de ses cartes n'est pas encore téléchargée."));
}

TEST_F(CollectionTest, FailedDownloadTextFitsItsButton) {
    // The squad is needed to choose a card, and it is known once the service has been refreshed.
    ASSERT_TRUE(Finish(The<CollectionService>().Refresh()));
    const std::string card = "\"" + The<CollectionService>().Squad()[1] + "\",";
    ChangeCatalogue(card, card + R"( "resourcePackId": "far",)");
    Windows::Open("collection");
    Wait(0.5f);
    Press("Télécharger cette ressource");
    Wait(0.5f);
    Label* caption = Find("INDISPONIBLE · RÉESSAYER");
    ASSERT_TRUE(caption);
    // Drawing lays out the new caption; its vertices are read below.
    world.Draw();
    const Rect& button = *caption->GetRect().ParentRect();
    for (const UiVertex& corner : caption->Vertices()) {
        // Takes each corner of each letter from the label's space to pixels and from there into
        // the button's, because the two rectangles have their own coordinates.
        const Vec2 pixel(caption->GetRect().LocalToPixels() * Vec4(Vec2(corner.position), 0, 1));
        ASSERT_TRUE(button.Local().Contains(*button.ToLocal(pixel)));
    }
}

TEST_F(CollectionTest, DownloadsPicturesThatDontShipWithTheGame) {
    GrantItem("ball_lune");
    ChangeCatalogue(R"("ball_lune",)", R"("ball_lune", "resourcePackId": "balls",)");
    const auto packs = folder / "resource-packs-v1";
    std::filesystem::create_directories(packs);
    ASSERT_TRUE(Display::SavePng((packs / "ball").string(), Image32(64, 64, {250, 240, 90, 255})));
    // The catalogue lists the file by this checksum. Under the name "ball" it doesn't count as
    // downloaded, so the window has to try the address, where the download fails.
    const std::string sum = Sha256(*Files::ReadBytes(packs / "ball"));
    const PacksReply published{
        .ok = true, .packs = {{.id = "balls", .files = {{.url = "https://127.0.0.1:1/ball", .sha256 = sum}}}}};
    Files::WriteAtomically(packs / "catalogue.json", ToJson(published));

    MatchMedia::Install();
    Windows::Open("card", "ball_lune");
    Wait(0.5f);
    Press("Equiper");
    for (int i = 0; i < 500 && !Shows("Téléchargement interrompu. Réessaie."); ++i) {
        // The download takes real time, which Wait alone doesn't let pass. The loop gives it at
        // least one real second in 500 steps of 2 ms.
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        Wait(0.02f);
    }
    EXPECT_TRUE(Shows("Téléchargement interrompu. Réessaie."));
    Picture("download");

    // Puts the file where a finished download would be: checksum plus ".img". Changed() then tells
    // the windows, since the download itself didn't run.
    std::filesystem::rename(packs / "ball", packs / (sum + ".img"));
    The<ResourceDownloads>().Changed();
    Wait(0.1f);
    EXPECT_FALSE(Shows("Téléchargement interrompu. Réessaie."));
    const auto images = Scenes::FindAll<Image>();
    // The sprite is named after the checksum, which proves that the picture comes from the pack's
    // file.
    EXPECT_TRUE(std::ranges::any_of(
        images, [&](Image* image) { return image->GetSprite() && image->GetSprite()->name == sum; }));
    EXPECT_TRUE(Shows("ÉQUIPER"));
    Picture("downloaded");
}

TEST_F(CollectionTest, UpgradeContinuesWhenTheCardIsReopened) {
    GrantItem("xp_small");
    const std::string card = The<CollectionService>().Squad()[2];
    Windows::Open("card", card);
    Wait(0.5f);
    Tap("POUVOIR & DÉTAILS");
    // Keeps the upgrade running while the card is closed and opened again.
    server->Hook("delay", R"({"seconds":2})");
    Tap("AMÉLIORER\n+400 XP");
    Windows::Top()->Close();
    Wait(0.3f);
    Windows::Open("card", card);
    Wait(0.5f);
    EXPECT_TRUE(Shows("STATISTIQUES")) << "as it was left";
    // A tap during the upgrade must not start another one. One XP card was granted, and it is used
    // up at the end.
    Tap("EN COURS…");
    Wait(5);
    EXPECT_TRUE(Shows("AUCUNE CARTE XP") && Shows("100 / 120 XP"));
}

TEST_F(CollectionTest, DoubleTapsCountOnce) {
    for (const char* item : {"xp_small", "xp_small", "emotepack_masques", "ball_soleil"}) GrantItem(item);
    const std::string card = The<CollectionService>().Squad()[2];
    Windows::Open("card", card);
    // Taps the same spot twice in a row. Each button below reverses or repeats its action on a
    // second tap, so the results differ if both count.
    const auto tapTwice = [this](const char* name) {
        Wait(1.1f);
        TapAt(Middle(*Windows::Top()->Object().FindDeep(name)->Get<Rect>()), 2);
        Wait(0.5f);
    };
    for (const char* button : {"Améliorer", "Action équipe"}) tapTwice(button);
    // Two were granted and one upgrade uses one. For the squad button, a counted second tap would
    // put the card back.
    EXPECT_EQ(The<CollectionService>().Current().QuantityOf("xp_small"), 1);
    EXPECT_FALSE(The<SquadDraft>().Contains(card));
    for (const char* item : {"emotepack_masques", "ball_soleil"}) {
        Windows::Open("card", item);
        tapTwice("Equiper");
        EXPECT_TRUE(Shows("RETIRER DU MATCH")) << item;
    }
}

TEST_F(CollectionTest, OffersItemsSoldOnlyForTickets) {
    RegisterShopWindows();
    // Changes the first item with this price from coins to tickets. The window must then show 30
    // tickets and send the player to the shop.
    ChangeCatalogue(R"("Pieces", "shopPrice": 8000)", R"("Billets", "shopPrice": 30)");
    Windows::Open("card", "stadium_fussep");
    Wait(0.5f);
    EXPECT_TRUE(Shows(Texts::Get("Content_Bills", "", {30})));
    EXPECT_TRUE(Shows("VOIR EN BOUTIQUE"));
}

TEST_F(CollectionTest, EverySoldItemHasAModelOnThePitch) {
    for (const auto& item : CollectionCatalog::Items())
        if (item->IsSkin() && !item->defaultSkin)
            EXPECT_FALSE(SkinModels::Of(item->id).IsEmpty()) << item->id << " lacks a model in SkinModels.cpp";
}

/// The floor's texture coordinates are in world units, so a texture that doesn't repeat would end near the centre.
TEST_F(CollectionTest, StadiumFloorsReachTheCorners) {
    if (!Display::Open({.width = 200, .height = 100, .headless = true, .samples = 0})) GTEST_SKIP() << "no OpenGL here";
    SceneObject& eye = Scenes::NewObject("Caméra");
    // With a half height of 1 and an image twice as wide as high, the camera sees 4 by 2 units: x
    // from 6 to 10 and z from 3.5 to 5.5, still within the 24 by 14 lawn.
    eye.SetPosition({8, 10, 4.5f});  // shows a corner of the pitch, two units high
    eye.SetRotation(Euler(90, 0, 0));
    auto& camera = eye.Add<Camera>();
    camera.orthographic = true;
    camera.halfHeight = 1;
    auto lawn = Mesh::Quad({24, 14});
    for (size_t i = 0; i < lawn->uvs.size(); ++i) lawn->uvs[i] = {lawn->vertices[i].x, lawn->vertices[i].z};
    auto& floor = Scenes::NewObject("Terrain").Add<MeshRenderer>(lawn, Material::Make("Pelouse", "Ground"));
    int seen = 0;
    for (const auto& item : CollectionCatalog::Items()) {
        const auto skin = SkinModels::Of(item->id);
        if (!skin.pitchMaterial) continue;
        floor.materials = {skin.pitchMaterial};
        world.Draw();
        // Where a texture has ended, the picture has one flat colour. A spread of more than 8 in
        // the green channel shows that the pattern continues.
        int lightest = 0, darkest = 255;
        for (const Color32& pixel : Display::Capture().pixels) {
            lightest = std::max(lightest, int(pixel.g));
            darkest = std::min(darkest, int(pixel.g));
        }
        EXPECT_GT(lightest - darkest, 8) << item->id;
        ++seen;
    }
    Display::Close();
    Display::Resize(1600, 720);
    // Guards against passing without having looked at any floor.
    EXPECT_GT(seen, 1);
}

// Needs no server or window, because the spots are computed from the formation alone. They are
// fractions of the pitch, and index 0 is the goalkeeper.
TEST(Formations, KeepPlayersApartAndTheGoalkeeperLeftmost) {
    for (const Match::Formation& formation : Match::Formation::All()) {
        for (int i = 1; i < formation.TotalPlayers(); ++i) {
            const Vec2 spot = FormationPitch::Spot(i, formation);
            EXPECT_GT(spot.x, FormationPitch::Spot(0, formation).x) << formation.Label();
            EXPECT_TRUE(spot.x < 0.8f && spot.y > 0.1f && spot.y < 0.9f) << formation.Label() << i;
            // Scaled to a pitch of 1268 by 560 pixels, centres must be more than 106 pixels apart.
            // A difference of 0.1 in x is enough with 126.8 pixels, but 0.1 in y is just 56.
            for (int j = 1; j < i; ++j)  // the discs must not touch on the flattest pitch
                EXPECT_GT(Length((spot - FormationPitch::Spot(j, formation)) * Vec2(1268, 560)), 106)
                    << formation.Label();
        }
    }
}

}  // namespace
}  // namespace Vorlane
