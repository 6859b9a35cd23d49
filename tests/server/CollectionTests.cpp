/*
 * Checks a player's cards, squad, equipment, experience items and shop purchases through server
 * calls. A test typically makes a new Phone, reads what the account owns and wraps the call under
 * test in a small lambda, so that refused and accepted requests stand side by side. The order
 * within a test matters: the server keeps the state between calls, and several steps repeat a
 * refused request after GrantItem or Grant has removed the reason. Refusals are compared by their
 * error text, and an empty text means success.
 */
#include "EconomyFixture.h"
#include "cards/SquadRules.h"
#include "protocol/Tournaments.h"
#include "server/Cups.h"

using namespace Vorlane;

class CollectionCallsTest : public EconomyTest {};

TEST_F(CollectionCallsTest, TheFirstReadGivesTheStarterCards) {
    Phone phone = NewPhone();
    const auto owned = phone.Ask<CollectionReply>("collection_read");
    EXPECT_EQ(owned.items->size(), 5u);
    EXPECT_TRUE(SquadRules::IsComplete(*owned.squad));
    EXPECT_EQ(CollectionCatalog::FindPlayer(owned.squad->front())->role, Match::PlayerRole::Gardien);
    EXPECT_EQ(owned.formation, "2-2");
    ASSERT_EQ(owned.talents->size(), 5u);
    for (const CardTalents& card : *owned.talents) {
        ASSERT_EQ(card.iv.size(), 5u);
        for (int talent : card.iv) EXPECT_TRUE(talent >= 0 && talent <= 15);
        EXPECT_TRUE(card.t >= 0 && card.t <= 8);
    }
    // Talents are numbers from a range, so two equal reads show that they are stored with the card
    // and not rolled anew for a reply.
    EXPECT_EQ(ToJson(phone.Ask<CollectionReply>("collection_read")), ToJson(owned));
}

TEST_F(CollectionCallsTest, SquadsAreFiveDifferentOwnedCards) {
    Phone phone = NewPhone();
    auto squad = *phone.Ask<CollectionReply>("collection_read").squad;
    const auto save = [&](std::vector<std::string> cards, const std::string& formation) {
        return phone.Ask<CollectionReply>("squad_set", SquadRequest{std::move(cards), formation}).error;
    };
    // Sends the goalkeeper last. The next read has squad[0] in front again, so the server puts the
    // goalkeeper first and doesn't keep the order as sent.
    EXPECT_EQ(save({squad[1], squad[2], squad[3], squad[4], squad[0]}, "3-1"), "");
    EXPECT_EQ(phone.Ask<CollectionReply>("collection_read").squad->front(), squad[0]);
    EXPECT_EQ(phone.Ask<CollectionReply>("collection_read").formation, "3-1");
    EXPECT_EQ(save(squad, "9-9"), "invalid_formation");
    // Five entries but four different cards: squad[1] is there twice.
    EXPECT_EQ(save({squad[0], squad[1], squad[1], squad[2], squad[3]}, "2-2"), "invalid_squad");
    EXPECT_EQ(save({squad[0], squad[1], squad[2], squad[3]}, "2-2"), "invalid_squad");
    // The same five ids are accepted below once the card is granted, so missing ownership is what
    // is refused here.
    EXPECT_EQ(save({squad[0], squad[1], squad[2], squad[3], "player_jengi"}, "2-2"), "invalid_squad");
    GrantItem(phone, "player_jengi", 1);
    EXPECT_EQ(save({squad[0], squad[1], squad[2], squad[3], "player_jengi"}, "2-2"), "");
}

/// `squad` and "2-2" are what the phone still shows.
TEST_F(CollectionCallsTest, AChangeKeepsWhatAnotherPhoneHasSaved) {
    Phone phone = NewPhone();
    GrantItem(phone, "player_jengi", 1);
    const auto squad = *phone.Ask<CollectionReply>("collection_read").squad;
    const auto save = [&](const SquadRequest& request) { return phone.Ask<CollectionReply>("squad_set", request); };
    auto tablets = squad;
    tablets[2] = "player_jengi";
    // A request holds the new squad and formation, then the squad and formation that the phone
    // last knew. The server compares the two to tell what the player has changed.
    ASSERT_TRUE(save({tablets, "3-1", squad, "2-2"}).ok);
    // Only the formation differs from what this phone knew. The squad is sent unchanged, so the
    // one saved by the other phone stays.
    EXPECT_EQ(save({squad, "2-2 C", squad, "2-2"}).squad, tablets);

    auto swapped = squad;
    std::swap(swapped[1], swapped[4]);
    // Here the phone changes the squad itself, starting from one that is no longer stored. Neither
    // version can be kept without losing the other, so the call is refused and nothing is saved.
    EXPECT_EQ(save({swapped, "2-2", squad, "2-2"}).error, SquadChanged);
    EXPECT_EQ(phone.Ask<CollectionReply>("collection_read").squad, tablets);

    auto next = tablets;
    std::swap(next[1], next[4]);
    // The second time, the stored squad is already `next` and no longer the `tablets` that the
    // request starts from. It still succeeds, because the stored squad equals the wanted one. The
    // formation is sent unchanged, so "2-2 C" from above survives both times.
    for (const char* time : {"first", "again, as the answer was lost"}) {
        const auto reply = save({next, "2-2", tablets, "2-2"});
        EXPECT_EQ(reply.squad, next) << time;
        EXPECT_EQ(reply.formation, "2-2 C") << time;
    }
}

TEST_F(CollectionCallsTest, OnlyOwnedItemsCanBeEquipped) {
    Phone phone = NewPhone();
    std::string stadium, ball;
    for (const auto& item : CollectionCatalog::Items()) {
        // Default items would not do, because the first attempt below must fail for want of
        // ownership.
        if (item->availableByDefault) continue;
        if (item->space == CollectionSpace::Stadiums) stadium = item->id;
        if (item->space == CollectionSpace::Balls) ball = item->id;
    }
    const auto wear = [&](const std::string& kind, const std::string& id) {
        return phone.Ask<CollectionReply>("equip_set", EquipRequest{kind, id});
    };
    EXPECT_EQ(wear("stadium", stadium).error, "not_owned");
    GrantItem(phone, stadium, 1);
    GrantItem(phone, ball, 1);
    // The ball is owned by now, so the refusal is about its kind: it doesn't fit in the place of a
    // stadium.
    EXPECT_EQ(wear("stadium", ball).error, "invalid_kind");
    EXPECT_EQ(wear("hat", "").error, "invalid_kind");
    wear("ball", ball);
    // Compares the whole set, so putting on the stadium must leave the ball from the line before
    // in place.
    EXPECT_EQ(ToJson(*wear("stadium", stadium).equipped), ToJson(EquippedSet{.stadium = stadium, .ball = ball}));
    // An empty id takes the item off.
    EXPECT_EQ(wear("stadium", "").equipped->stadium, "");
}

TEST_F(CollectionCallsTest, OnlyNeededExperienceItemsAreUsed) {
    Phone phone = NewPhone();
    const std::string card = phone.Ask<CollectionReply>("collection_read").squad->front();
    GrantItem(phone, "xp_large", 60);
    const auto use = [&](int qty, const std::string& target) {
        return phone.Ask<CollectionReply>("collection_use", UseRequest{"xp_large", qty, target});
    };
    EXPECT_EQ(use(0, card).error, "bad_request");
    EXPECT_EQ(use(1, "player_jengi").error, "not_owned");
    // One more than the 60 owned. The request is refused as a whole; the next line can still use
    // all 60.
    EXPECT_EQ(use(61, card).error, "not_owned");
    // A card holds 99000 experience at most. 50 of the 60 items fill it, and the last line finds
    // the other 10 still there.
    EXPECT_EQ(use(60, card).gained_xp, 99000);
    EXPECT_EQ(use(1, card).error, "maxed");
    EXPECT_EQ(phone.Ask<CollectionReply>("collection_read").items->front().qty, 10);
}

TEST_F(CollectionCallsTest, TheShopSellsEachLookOnce) {
    Phone phone = NewPhone();
    const CollectionItem* item = nullptr;
    for (const auto& each : CollectionCatalog::Items())
        if (each->ForSale() && !each->stacks && each->shopCurrency == ShopCurrency::Pieces) item = each.get();
    // Stops here if the catalogue has no such item, since the pointer is used from now on.
    ASSERT_TRUE(item);
    const auto buy = [&](const std::string& id) {
        // A new Id() makes each purchase a request of its own, not a repeat of the one before.
        return phone.Ask<WalletState>("shop_buy", BuyRequest{id, "pieces", Id()});
    };
    EXPECT_EQ(buy(item->id).error, "not_enough");
    // The 7 on top must be what is left, so exactly the price is taken.
    Grant(phone, {.pieces = item->shopPrice + 7});
    const WalletState wallet = buy(item->id);
    EXPECT_EQ(wallet.pieces, 7);
    EXPECT_TRUE(wallet.draw_rules && wallet.draw_pool && wallet.draw_odds);
    EXPECT_EQ(buy(item->id).error, "owned");
    EXPECT_EQ(buy("player_jengi").error, "not_for_sale");
}

TEST_F(CollectionCallsTest, DamagedRowsHarmTheirOwnerAtMost) {
    Phone phone = RichPhone();
    // Kept in a variable so that the same request id can be sent again after the damage.
    const DrawRequest draw{"pieces", 1, Id()};
    phone.Ask<WalletState>("wallet_draw", draw);
    phone.Ask<CollectionReply>("collection_read");
    phone.Ask<TournamentReply>("tournament_join", TournamentCall{Cups::Id});
    server->Do([](Work& work) {
        // The values stay valid JSON but have the wrong shape, so reading them as text succeeds
        // and converting them is what fails.
        work.store.Run("UPDATE cards SET talents = '[]', training = '[]'");
        work.store.Run("UPDATE cups SET run = '{}'");
        work.store.Run("UPDATE requests SET answer = '[]'");
    });
    const auto owned = phone.Ask<CollectionReply>("collection_read");
    // Unreadable talents count as five zeros, and the collection can still be read.
    for (const CardTalents& card : *owned.talents) EXPECT_EQ(card.iv, std::vector<int>(5));
    // The stored answer of this request can't be read. The call fails instead of drawing and
    // charging a second time.
    EXPECT_EQ(phone.Try("wallet_draw", draw), "500 trouble");
    // A cup run without content counts as not joined, so the player can simply join again.
    EXPECT_FALSE(phone.Ask<TournamentList>("tournaments_list").tournaments[0].joined);
    phone.Ask<TournamentReply>("tournament_join", TournamentCall{Cups::Id});
    EXPECT_TRUE(phone.Ask<TournamentList>("tournaments_list").tournaments[0].joined);
}
