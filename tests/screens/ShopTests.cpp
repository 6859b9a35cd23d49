/*
 * Checks the shop's shelves, daily picks, purchases and card draws, partly through its
 * calculations and partly by tapping its windows. Own puts money on the test server and then
 * refreshes the wallet, so phone and server agree before a test taps anything. For other prices, a
 * wrapper takes the place of the transport but keeps using the same server. Server hooks delay or
 * lose answers, and the waits after them decide whether a check sees a running or a finished
 * request.
 */
#include <set>

#include "ScreenFixture.h"
#include "engine/TaskTools.h"
#include "player/CollectionService.h"
#include "protocol/ShopPrices.h"
#include "shop/CardRow.h"
#include "shop/DrawSlot.h"
#include "shop/ShopItems.h"
#include "shop/ShopRoom.h"
#include "ui/CurrencyText.h"
#include "ui/GameUi.h"
#include "ui/SoundManager.h"
#include "ui/UiExperiencePreferences.h"

using namespace Vorlane;

namespace {

// 1'767'225'600 is midnight UTC; an hour less is 23:00 UTC on 31 December, when the day begins at
// UTC+1.
constexpr double FirstDay = 1'767'225'600 - 3600;  // 1 January 2026 in the shop's time zone
constexpr double Day = 24 * 3600;

// Copies the ids in their order, so that two lists of picks can be compared, or kept in a set, by
// content.
std::vector<std::string> Ids(const ShopItems::Items& items) {
    std::vector<std::string> ids;
    for (const CollectionItem* item : items) ids.push_back(item->id);
    return ids;
}

class Shop : public ScreenTest {
protected:
    Shop() { RegisterShopWindows(); }
};
class DrawSlots : public Shop {
protected:
    void Own(int pieces, int billets, int jetons) {
        SignIn();
        Grant(Format(R"("pieces":{0},"billets":{1},"jetons":{2})", {pieces, billets, jetons}));
        // Waits for the refresh, so that a test can read the new balance in its next line.
        Finish(The<Wallet>().Refresh());
    }
};

/// A server whose shop charges 999 coins for everything, or that has another price list.
class DearerServer : public ServerTransport {
public:
    explicit DearerServer(std::shared_ptr<ServerTransport> server) : server(std::move(server)) {}

    // With a price list set, "shop_prices" is answered here without asking the server. A purchase
    // at any price but 999 is refused with the new price; at 999 it passes, as do all other calls.
    void Call(ServerCall call, std::function<void(ServerAnswer)> answered) override {
        if (call.procedure == "shop_prices" && !prices.empty())
            return answered({200, ToJson(ShopPrices{.ok = true, .prices = prices})});
        const auto purchase = call.procedure == "shop_buy" ? FromJson<BuyRequest>(call.body) : std::nullopt;
        if (!purchase || purchase->price == 999) return server->Call(std::move(call), std::move(answered));
        // The refused purchase is sent on as a mere reading of the wallet: the answer then holds
        // the real balance, and nothing is paid.
        call.procedure = "wallet_read";
        server->Call(std::move(call), [answered = std::move(answered)](ServerAnswer answer) {
            auto wallet = FromJson<WalletState>(answer.body).value_or(WalletState());
            wallet.ok = false, wallet.error = "price_changed", wallet.price = 999;
            answered({200, ToJson(wallet)});
        });
    }
    std::unique_ptr<LiveLink> OpenLive(std::string token, LiveEvents events) override {
        return server->OpenLive(std::move(token), std::move(events));
    }
    // While this is empty, price requests go to the wrapped server.
    std::vector<ShopPrice> prices;

private:
    std::shared_ptr<ServerTransport> server;
};

}  // namespace

TEST_F(Shop, ListsTheMostValuableFirstAndNoPlayers) {
    for (const CollectionSpace space : ShopItems::Shelves()) {
        const auto items = ShopItems::OnShelf(space);
        ASSERT_FALSE(items.empty());
        // Neighbours may be equally rare, so only a rise from one item to the next is an error.
        for (size_t i = 1; i < items.size(); ++i) EXPECT_GE(items[i - 1]->rarity, items[i]->rarity);
    }
    EXPECT_TRUE(ShopItems::OnShelf(CollectionSpace::Players).empty());
}

TEST_F(Shop, OpensAtTheItemsShelf) {
    SignIn();
    for (auto [item, name] : {std::pair{"pion_nacre", "PION DE NACRE"}, {"goal_corail", "CAGE DE CORAIL"}}) {
        // The argument is an item's id. The second round opens the shop again without closing it
        // first.
        Windows::Open("shop", item);
        Wait(0.5f);
        EXPECT_TRUE(Shows(name)) << item;
    }
}

TEST_F(Shop, FeaturesOtherItemsEveryDayButNoOwnedOnes) {
    PlayerCollection owner;
    std::set<std::vector<std::string>> fronts;
    // Covers 31 days, starting the day before FirstDay. Each day is sampled at noon and in its
    // last second, for day 0 at FirstDay + 43200 and FirstDay + 86399; both must give the same
    // picks.
    for (int day = -1; day < 30; ++day) {
        const double noon = FirstDay + Day * (day + 0.5);
        const auto picks = Ids(ShopItems::DailyPicks(owner, noon));
        EXPECT_EQ(picks.size(), 3u);
        EXPECT_EQ(picks, Ids(ShopItems::DailyPicks(owner, noon + Day / 2 - 1)));
        fronts.insert(picks);
    }
    EXPECT_GT(fronts.size(), 20u);

    // The catalogue only limits the number of rounds. Each round buys the first pick of the same
    // day, so that one must vanish while the others stay, until nothing is left to feature.
    for (const auto& item : CollectionCatalog::Items()) {
        const auto before = ShopItems::DailyPicks(owner, FirstDay);
        if (before.empty()) break;
        owner.SetQuantity(before.front()->id, 1);
        const auto after = Ids(ShopItems::DailyPicks(owner, FirstDay));
        EXPECT_EQ(std::ranges::count(after, before.front()->id), 0) << item->id;
        for (size_t i = 1; i < before.size(); ++i)
            EXPECT_EQ(std::ranges::count(after, before[i]->id), 1) << "a purchase replaced another item, too";
    }
    EXPECT_TRUE(ShopItems::DailyPicks(owner, FirstDay).empty());
    EXPECT_GT(ShopItems::CountCandidates({}), 0u);
}

TEST_F(Shop, RenewsFeaturedItemsAtElevenPmUtc) {
    // At the moment of renewal a whole day remains, not zero; one second earlier it is 1.
    EXPECT_EQ(ShopItems::UntilRenewal(FirstDay), Day);
    EXPECT_EQ(ShopItems::UntilRenewal(FirstDay + 1), Day - 1);
    EXPECT_EQ(ShopItems::UntilRenewal(FirstDay - 1), 1);
}

TEST_F(DrawSlots, PurchaseUpdatesWithBalanceAndLanguage) {
    SignIn();
    Windows::Open("purchase", "ball_lune");
    EXPECT_TRUE(Shows("ACHETER")) << "the balance isn't known yet";
    Wait(0.3f);
    EXPECT_FALSE(Shows("ACHETER")) << "no money";
    Own(20000, 0, 0);
    EXPECT_TRUE(Shows("ACHETER"));
    // Holds the answer back for half a second. The language changes meanwhile, and 0.2 s later the
    // open window must show its waiting text in the new language.
    server->Hook("delay", R"({"seconds":0.5})");
    Tap("ACHETER");
    Texts::SetLanguage("EN");
    Wait(0.2f);
    EXPECT_TRUE(Shows(Texts::Get("Shop_Purchasing", "")));
    Wait(3);
    EXPECT_FALSE(Windows::Find("purchase"));
    EXPECT_TRUE(The<CollectionService>().Current().Has("ball_lune"));
}

TEST_F(DrawSlots, PurchaseShowsANewPriceBeforeItIsPaid) {
    Own(20000, 0, 0);
    Backend::Use(std::make_shared<DearerServer>(server));
    Windows::Open("purchase", "ball_lune");
    Wait(0.8f);
    EXPECT_FALSE(Shows("999"));
    // The phone offers the price it knows and is refused. The window must stay open with 999 and a
    // usable button, so that the player confirms the new price with a second tap.
    Tap("ACHETER");
    Wait(0.8f);
    EXPECT_TRUE(Shows("999"));
    EXPECT_TRUE(Shows("ACHETER"));
    EXPECT_TRUE(Shows("Le prix a changé. Vérifie-le avant de confirmer."));
    EXPECT_EQ(The<Wallet>().BalanceOf(Pay::Pieces), 20000);
}

TEST_F(DrawSlots, FollowTheServersPricesAndCurrencies) {
    Own(20000, 100, 0);
    auto newer = std::make_shared<DearerServer>(server);
    // Each entry gives coins, then tickets; 0 means that the item isn't sold for that currency.
    newer->prices = {{"ball_calebasse", 1200, 0}, {"goal_bambou", 0, 44}};  // the phone's own: 600 coins or 60 tickets
    Backend::Use(newer);
    Windows::Open("purchase", "ball_calebasse");
    Wait(0.5f);
    EXPECT_TRUE(Shows("PAYER 60 BILLETS"));
    // The purchase window is already open and must follow the new list: 1200 coins appear and the
    // offer of 60 tickets goes.
    Finish(The<Wallet>().ReadShopPrices());
    Wait(0.5f);
    EXPECT_TRUE(Shows(GameUi::GroupDigits(1200)) && Shows("ACHETER"));
    EXPECT_FALSE(Shows("PAYER 60 BILLETS"));
    Windows::Top()->Close();
    Windows::Open("shop", "goal_bambou");
    Wait(0.8f);
    // The new list has one ball and one goal. Exactly these two shelves are expected, goals first.
    EXPECT_EQ(ShopItems::Shelves(), (std::vector{CollectionSpace::Goals, CollectionSpace::Balls}));
    Tap("44");
    Wait(0.5f);
    // 100 tickets less the new price of 44 leave 56.
    EXPECT_TRUE(Shows("Il te restera " + CurrencyText::Write(Currency::Billets, 56)));
    EXPECT_FALSE(Shows("PAYER 600 PIÈCES"));
}

TEST_F(DrawSlots, TapsOnTheVeilCloseAllButARunningPurchase) {
    const Vec2 inside(800, 360), beside(40, 360);
    Own(20000, 0, 0);
    for (auto [window, about] : {std::pair{"draw_odds", "1"}, {"purchase", "ball_lune"}}) {
        Windows::Open(window, about);
        Wait(0.8f);
        TapAt(inside);
        EXPECT_TRUE(Windows::Find(window)) << window;
        TapAt(beside);
        EXPECT_FALSE(Windows::Find(window)) << window;
    }
    Windows::Open("purchase", "ball_lune");
    Wait(0.8f);
    // The answer takes a second, so the tap beside the window half a second later meets a purchase
    // that is still running.
    server->Hook("delay", R"({"seconds":1})");
    Tap("ACHETER");
    Wait(0.5f);
    TapAt(beside);
    EXPECT_TRUE(Windows::Find("purchase"));
    // Lets the purchase end before the fixture is destroyed.
    Wait(4);
}

TEST_F(DrawSlots, ShowWhatCanBePaidWithOneGoldenButton) {
    Own(900, 250, 0);
    // The slots are in the order coins, tickets, tokens. One card costs 1000 coins or 100 tickets:
    // 900 coins are 100 short, while 250 tickets are enough, so the tickets get the golden button.
    // Ten cards cost 1000 tickets, which leaves 750 missing.
    auto slots = DrawSlot::All(The<Wallet>(), 1);
    EXPECT_EQ(slots[0].Missing(), 100);
    EXPECT_FALSE(slots[0].payable || slots[0].golden || slots[2].payable);
    EXPECT_TRUE(slots[1].payable && slots[1].golden);
    slots = DrawSlot::All(The<Wallet>(), 10);
    EXPECT_EQ(slots[1].Missing(), 750);
    EXPECT_FALSE(slots[1].payable);
}

TEST_F(DrawSlots, ResumeAnUnansweredDrawFirst) {
    Own(20000, 2000, 100);
    // The draw gets no answer three times, so the phone can't tell whether it was paid. It keeps
    // showing 2000 tickets and offers to resume that draw.
    server->Hook("fail", R"({"procedure":"wallet_draw","how":"reply_lost","times":3})");
    Finish(The<Wallet>().Draw(Pay::Billets, 10));
    const auto slots = DrawSlot::All(The<Wallet>(), 10);
    EXPECT_TRUE(slots[1].resumes && slots[1].payable && slots[1].golden);
    DrawSlot paid = slots[1];
    // Even an empty balance must not stop the resumption, as the cards may already be paid.
    paid.balance = 0;
    EXPECT_EQ(paid.Missing(), 0);
    for (const int other : {0, 2}) EXPECT_TRUE(slots[size_t(other)].locked && !slots[size_t(other)].payable);

    Windows::Open("draw");  // opens with ten cards; the unfinished draw must be resumed first
    Wait(0.3f);
    EXPECT_TRUE(Shows("REPRENDRE"));
    // Choosing another number of cards must not open a way to a new draw while the old one is
    // pending.
    Tap("×1");
    EXPECT_FALSE(Shows("TIRER ×1"));
    EXPECT_EQ(The<Wallet>().BalanceOf(Pay::Billets), 2000);
    Wait(4);  // until the server is reachable again
    Tap("REPRENDRE");
    Wait(1);
    // Ten cards at 100 tickets were paid once: 2000 - 1000. A second payment would leave 0.
    EXPECT_EQ(The<Wallet>().BalanceOf(Pay::Billets), 1000);
}

TEST_F(DrawSlots, TwoFingersPayOnce) {
    Own(20000, 2000, 100);
    Windows::Open("draw");
    Wait(0.8f);
    std::vector<Vec2> buttons;
    for (Label* label : Scenes::FindAll<Label>())
        if (label->Text() == "TIRER ×1") buttons.push_back(Middle(label->GetRect()));
    ASSERT_EQ(buttons.size(), 3u);
    // Both fingers go down in one frame and up in another, so two buttons are released together
    // before either draw can have an answer.
    for (TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended}) {
        for (int finger : {0, 1}) InputSource::Touch(finger + 1, phase, buttons[size_t(finger)]);
        Wait(0.02f);
    }
    Wait(6);
    EXPECT_TRUE(Shows("NOUVELLE CARTE !"));
    const Wallet& wallet = The<Wallet>();
    // Counts the paid cards by what was spent. 19000 coins and 2000 tickets give 1 + 0; if both
    // taps had paid, the sum would be 2.
    EXPECT_EQ((20000 - wallet.BalanceOf(Pay::Pieces)) / 1000 + (2000 - wallet.BalanceOf(Pay::Billets)) / 100, 1);
}

TEST_F(DrawSlots, OfferAVideoWhenTokensAreMissing) {
    OfferVideos();
    Own(0, 0, 9);
    EXPECT_FALSE(DrawSlot::All(The<Wallet>(), 1)[2].video);  // no video is available
    auto& videos = The<CardVideos>();
    CardVideos::Offer offer{.ready = true, .watchedToday = 2};
    TaskCompletion<CardVideos::End> watched;
    // The offer is captured by reference, so later changes to it show at the next call. The
    // video's task is completed by the test, which thus decides when the video ends.
    videos.offer = [&] { return offer; };
    videos.watch = [&](CancelToken) { return watched.GetTask(); };
    EXPECT_TRUE(DrawSlot::All(The<Wallet>(), 1)[2].CanWatch());
    // A video stands for one card, so it is no way to pay for ten.
    EXPECT_FALSE(DrawSlot::All(The<Wallet>(), 10)[2].CanWatch());

    Windows::Open("draw");
    Wait(0.5f);
    EXPECT_TRUE(Shows("2/5 aujourd’hui"));
    Picture("draw-video");
    Tap("REGARDER");
    // The credit must exist on the server and in the offer before the task completes, because its
    // completion lets the window go on to the draw.
    GiveVideoCredit("cards");
    offer.credits = 1;
    watched.Complete(CardVideos::End::Verified);
    Wait(6);
    EXPECT_TRUE(Shows("NOUVELLE CARTE !"));
    EXPECT_FALSE(Shows("ENCORE UNE"));
    // The credit paid for the card, so the nine tokens are untouched.
    EXPECT_EQ(The<Wallet>().BalanceOf(Pay::Jetons), 9);
}

/// The list scrolls back at once, without waiting for the next card.
TEST_F(DrawSlots, RecentreButtonFollowsTheCardsAgain) {
    Own(10000, 0, 0);
    Windows::Open("draw_ten", "pieces");
    const auto* row = Scenes::FindFirst<CardRow>();
    Wait(1.2f);
    Rect& content = *row->Get<ScrollView>()->content;
    const float followed = content.Where().position.x;
    // Moves the content as a player's swipe would, which makes the row stop following.
    content.SetPosition({followed - 1500, content.Where().position.y});
    Wait(0.04f);
    ASSERT_FALSE(row->Following());
    Press("Recentrer");
    Wait(0.04f);
    EXPECT_TRUE(row->Following());
    // Only the start of the way back is checked: 0.04 s after the press, the content must have
    // left the place it was moved to.
    EXPECT_GT(content.Where().position.x, followed - 1500);
}

/// The row must not flicker from card to card.
TEST_F(DrawSlots, TenCardsShowAtOnceWithReducedMotion) {
    Preferences::Set(UiExperiencePreferences::ReducedMotionKey, 1);
    Own(10000, 0, 0);
    Windows::Open("draw_ten", "pieces");
    // Far too short for ten reveals in turn, so the button can only be there if all cards came at
    // once.
    Wait(0.1f);
    EXPECT_TRUE(Shows("CONTINUER"));
    // Preferences outlive the window; left in place, the key would change the animations of later
    // tests.
    Preferences::Remove(UiExperiencePreferences::ReducedMotionKey);
}

TEST_F(DrawSlots, SoundsMatchTheReveal) {
    ServerOptions options = Options();
    // With legendary at 100 and the rest at 0, the drawn card is certain, and so is its sound.
    options.settings.draws.odds = {.common = 0, .rare = 0, .epic = 0, .legendary = 100};
    // The new server must be in use before Own, which signs in and grants the coins there.
    server = ServeInSameFrame(std::move(options));
    Backend::Use(server);
    Own(1000, 0, 0);
    std::vector<std::string> heard;
    bool faceStood = false;
    SoundManager::Here().Played.Add([&](std::string_view key) {
        if (key == "coin") return;
        heard.emplace_back(key);
        // Looks at the screen at the very moment of the sound: the card's face must be visible by
        // then, not just at the end.
        if (key == "card_legendary") faceStood = Shows("LÉGENDAIRE");
    });
    Windows::Open("draw_card", "pieces");
    Wait(7);
    EXPECT_EQ(heard, (std::vector<std::string>{"card_rise", "card_turn", "card_legendary", "hit_cap"}));
    EXPECT_TRUE(faceStood);
}
