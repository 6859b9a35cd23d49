#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "backend/Service.h"
#include "cards/Catalogue.h"
#include "protocol/Wallet.h"

namespace Vorlane {

/// What a player pays with: coins, tickets, draw tokens, or a rewarded video that the server has verified.
enum class Pay { Pieces, Billets, Jetons, Ads };

/// The player's money, spent on cards and in the shop: The<Wallet>(). The server decides prices, cards and balances. A
/// payment without an answer is repeated with the same request id, so that nobody pays twice.
class Wallet : public Service<WalletState> {
public:
    static constexpr int BatchSize = 10;
    Wallet();

    /// The server's codes: "pieces", "billets", "jetons", "ads". Unknown codes are read as coins.
    static std::string CodeOf(Pay pay);
    static Pay PayOf(std::string_view code);

    int BalanceOf(Pay pay) const;
    int PriceOf(Pay pay) const;  // of one card; 0 for ads
    /// Shop price; 0: not sold for that currency. The phone's catalogue only counts until the server has sent its
    /// prices.
    int PriceOf(const CollectionItem& item, Pay pay) const;
    Pay FirstPayFor(const CollectionItem& item) const;  // coins if both are possible
    bool Sells(const CollectionItem& item) const { return PriceOf(item, FirstPayFor(item)) > 0; }
    Task<> ReadShopPrices();
    int PiecesPerDay() const;  // the most that matches bring in a day

    Task<Outcome> EnsureLoaded();
    Task<Outcome> RefreshIfOlderThan(double seconds);

    /// The server's draw rules match those that the draw window shows; otherwise drawing is blocked.
    bool DrawRulesReady() const;
    bool CanDraw(Pay pay, int count) const;
    /// A draw without an answer. It must be repeated with the same payment and count before any other draw.
    struct PendingDraw {
        Pay pay = Pay::Pieces;
        int count = 1;
        bool operator==(const PendingDraw&) const = default;
    };
    std::optional<PendingDraw> Pending() const;
    Task<Reply<std::vector<DrawnCard>>> Draw(Pay pay, int count);

    /// Without `pay`, uses the item's first currency. An unanswered purchase of another item isn't repeated. Refused
    /// with "price_changed" when the player saw an old price (draws too): `PriceOf` then returns the new one.
    Task<Outcome> Buy(std::string id, std::optional<Pay> pay = {});

    /// Sets the balances that came with a match's result.
    void SetAfterMatch(int pieces, int billets);

    /// Error text for the player; empty on success or when the account has changed.
    static std::string Explain(const Outcome& outcome);

private:
    Task<Reply<WalletState>> Read() override;
    /// The draw's prices and the daily limit keep their present value if the answer leaves them out.
    WalletState FillMissing(WalletState answer);
    /// A "price_changed" answer also contains the whole wallet.
    void ApplyNewPrices(WalletState answer);
    Task<Outcome> ReadWalletAndCollection();

    double readAt = 0;                                      // by the SleeplessClock
    std::map<std::pair<std::string, Pay>, int> shopPrices;  // the server's, by item
    bool allShopPricesRead = false;
};

}  // namespace Vorlane
