/*
 * Checks what card draws give and cost: the odds over many draws, repeatable randomness, what
 * duplicates turn into, and which requests are refused. Draws go through the Draw helper of the
 * fixture or, where the price or request id matters, through a hand-made DrawRequest. Money has to
 * be granted first, because a draw that can't be paid returns an error and no cards. The price
 * test also swaps the shared card catalogue and must put it back before it goes on.
 */
#include <map>

#include "EconomyFixture.h"
#include "base/Text.h"

using namespace Vorlane;

namespace {

class DrawTest : public EconomyTest {
protected:
    // Draws ten at a time until at least `count` cards are there, so a count that isn't a multiple
    // of ten is exceeded: 45 would give 50. The phone must be able to pay for all of it, since the
    // cards are taken from the reply without a check.
    std::vector<DrawnCard> DrawMany(Phone& phone, int count) {
        std::vector<DrawnCard> all;
        while (int(all.size()) < count) {
            const auto drawn = *Draw(phone, "jetons", 10).draws;
            all.insert(all.end(), drawn.begin(), drawn.end());
        }
        return all;
    }
};

}  // namespace

TEST_F(DrawTest, AHundredThousandCardsMatchTheOddsAndGuarantees) {
    Phone phone = NewPhone();
    Grant(phone, {.jetons = 2'000'000});
    const auto cards = DrawMany(phone, 100'000);

    std::map<std::string, int> rarities, players;
    int sinceLegendary = 0, longestWait = 0, commonsInARow = 0;
    for (size_t i = 0; i < cards.size(); ++i) {
        ++rarities[cards[i].rarity];
        ++players[cards[i].id];
        sinceLegendary = cards[i].rarity == "legendary" ? 0 : sinceLegendary + 1;
        longestWait = std::max(longestWait, sinceLegendary);
        // Draws come in tens, so index 0, 10, 20 and so on starts a new one. The counter isn't
        // reset by a better card, so it counts the commons within one draw. Staying below ten
        // means that each draw of ten has at least one card above common.
        if (i % 10 == 0) commonsInARow = 0;
        commonsInARow += cards[i].rarity == "common";
        ASSERT_LT(commonsInARow, 10);
    }
    // 49 cards without a legendary is the longest wait, so the 50th is one at the latest. Over so
    // many cards this limit is really reached, hence the exact number.
    EXPECT_EQ(longestWait, 49);
    // Guarantees raise the printed odds: a legendary comes every 35.3 cards on average instead of every 66.7.
    EXPECT_NEAR(rarities["legendary"], 2830, 200);
    EXPECT_NEAR(rarities["epic"], 6500, 350);
    EXPECT_NEAR(rarities["rare"], 22000, 900);
    EXPECT_EQ(players.count("Ndzima"), 0u);
    const auto pool = *phone.Ask<WalletState>("wallet_read").draw_pool;
    // Together with the loop below: as many different players were drawn as the pool lists.
    EXPECT_EQ(players.size(), pool.size());
    // The printed commons add up to 70 percent. A common listed with 7 percent should therefore
    // make up 7 / 70, a tenth, of the commons drawn.
    for (const DrawPoolItem& item : pool)
        if (item.rarity == "common")
            EXPECT_NEAR(players[item.id], rarities["common"] * item.percent / 70, 350) << item.id;
}

TEST_F(DrawTest, TheSameSeedDrawsTheSameCards) {
    const auto draw = [&] {
        // A restart also starts the random sequence again. Without it the second run would go on
        // where the first one stopped.
        Restart();
        Phone phone = RichPhone();
        return ToJson(DrawMany(phone, 50));
    };
    const std::string first = draw();
    EXPECT_EQ(draw(), first);
}

TEST_F(DrawTest, DuplicatesGiveExperienceThenTokens) {
    Phone phone = NewPhone();
    GrantItem(phone, "player_jengi", 1);
    const auto give = [&] {
        Collections::Gain gain;
        server->Do([&](Work& work) { gain = Collections::Give(work, phone.id, {"player_jengi", 1}, "test", ""); });
        return gain;
    };
    EXPECT_EQ(give().xp, 800);
    // Leaves room for 100 more, as a card ends at 99000. The next duplicate gives those 100
    // instead of 800, and the one after it gives tokens.
    server->Do([&](Work& work) { work.store.Run("UPDATE cards SET xp = 98900"); });
    EXPECT_EQ(give().xp, 100);
    EXPECT_EQ(give().tokens, 8);
    // The third duplicate's 8 are all there is, so the 700 experience that didn't fit in the
    // second was not turned into tokens.
    EXPECT_EQ(phone.Ask<WalletState>("wallet_read").jetons, 8);
    EXPECT_EQ(BrokenLedgers(), 0);
}

/// Phones may show an outdated price: the server refuses it and returns the current one.
TEST_F(DrawTest, AnOutdatedPriceIsRefused) {
    Phone phone = RichPhone();
    const CollectionItem* item = nullptr;
    for (const auto& one : CollectionCatalog::Items())
        if (one->ForSale() && one->shopCurrency == ShopCurrency::Pieces) item = one.get();
    const auto draw = [&](int price) {
        return phone.Ask<WalletState>("wallet_draw", DrawRequest{"billets", 10, Id(), price});
    };
    const auto buy = [&](int price) {
        return phone.Ask<WalletState>("shop_buy", BuyRequest{item->id, "", Id(), price});
    };
    const std::string before = Belongings(phone);
    // Both requests are sent while this list is built: one shows 100 instead of 1000, the other
    // one piece less than the shop price.
    for (const auto& [refused, right] : {std::pair{draw(100), 1000}, {buy(item->shopPrice - 1), item->shopPrice}}) {
        EXPECT_EQ(refused.error, "price_changed");
        EXPECT_EQ(refused.price, right);
        EXPECT_EQ(refused.prices->pieces, 1000) << "the whole wallet is returned";
    }
    // Loading a catalogue replaces its items, so `item` can't be used afterwards. The id is copied
    // here and the item looked up again below.
    const std::string id = item->id, catalogue = *Files::ReadText("content/Collection/Catalogue.json");
    // Takes the price in billets off an item, while the phone still offers 60 for it.
    CollectionCatalog::Load(Replace(catalogue, R"(, "shopBilletPrice": 60)", ""));
    const auto inTickets = phone.Ask<WalletState>("shop_buy", BuyRequest{"ball_calebasse", "billets", Id(), 60});
    // The catalogue is shared by the whole process. It is restored before the checks, so that
    // later steps and tests see the usual one.
    CollectionCatalog::Load(catalogue);
    item = CollectionCatalog::Find(id);
    EXPECT_EQ(inTickets.error, "price_changed");
    EXPECT_EQ(inTickets.price, 0) << "it is only sold for coins now";
    EXPECT_EQ(Belongings(phone), before);
    EXPECT_TRUE(draw(1000).ok);
    EXPECT_TRUE(buy(item->shopPrice).ok);

    // A repeated request gets its stored answer even if the price has changed since.
    const std::string repeated = Id();
    EXPECT_TRUE(phone.Ask<WalletState>("wallet_draw", DrawRequest{"pieces", 1, repeated, 1000}).ok);
    server->ChangeSettings(R"({"draws":{"prices":{"pieces":2000}}})");
    EXPECT_TRUE(phone.Ask<WalletState>("wallet_draw", DrawRequest{"pieces", 1, repeated, 1000}).ok);
    // The same outdated 1000 with a new id is a new request, so it is refused and told the doubled
    // price.
    EXPECT_EQ(phone.Ask<WalletState>("wallet_draw", DrawRequest{"pieces", 1, Id(), 1000}).price, 2000);
}

TEST_F(DrawTest, UnpaidAndInvalidDrawsAreRefused) {
    Phone phone = NewPhone();
    EXPECT_EQ(Draw(phone, "pieces", 1).error, "not_enough");
    EXPECT_EQ(Draw(phone, "ads", 1).error, "no_ad_credits");
    // Ten draws for ads, five draws at once and an unknown currency are malformed, whatever the
    // player owns. A single draw for ads, above, is well-formed and fails for lack of credits.
    for (auto [pay, count] : {std::pair{"ads", 10}, {"pieces", 5}, {"gold", 1}})
        EXPECT_EQ(Draw(phone, pay, count).error, "bad_request") << pay;
    EXPECT_EQ(phone.Ask<WalletState>("wallet_draw", DrawRequest{"pieces", 1, "short"}).error, "bad_request");
    // One short of two draws at 1000 each: the first leaves 999, and the second must be refused.
    Grant(phone, {.pieces = 1999});
    EXPECT_EQ(Draw(phone, "pieces", 1).pieces, 999);
    EXPECT_EQ(Draw(phone, "pieces", 1).error, "not_enough");
}
