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

/// The player's money, and the only way to spend it on cards and in the shop: The<Wallet>(). The server decides
/// every price, card and balance. What was paid and got no answer is asked for again under its old id, so that nobody
/// pays twice, whatever breaks in between.
class Wallet : public Service<WalletState> {
public:
    static constexpr int BatchSize = 10;
    Wallet();

    /// How the server writes it: "pieces", "billets", "jetons", "ads". What it doesn't know is coins.
    static std::string CodeOf(Pay pay);
    static Pay PayOf(std::string_view code);

    int BalanceOf(Pay pay) const;
    int PriceOf(Pay pay) const;  // of one card; 0 for ads
    /// In the shop: the catalogue's, unless the server has named another one.
    int PriceOf(const CollectionItem& item, Pay pay) const;
    int PiecesPerDay() const;  // the most that matches bring in a day

    Task<Outcome> EnsureLoaded();
    Task<Outcome> RefreshIfOlderThan(double seconds);

    /// The server promises exactly what the draw window says: otherwise nobody draws.
    bool DrawRulesReady() const;
    bool CanDraw(Pay pay, int count) const;
    /// A draw that got no answer: it goes first, with the same means and count.
    struct PendingDraw {
        Pay pay = Pay::Pieces;
        int count = 1;
        bool operator==(const PendingDraw&) const = default;
    };
    std::optional<PendingDraw> Pending() const;
    Task<Reply<std::vector<DrawnCard>>> Draw(Pay pay, int count);

    /// Without `pay`, for the item's first price. An unanswered purchase of something else isn't asked for again.
    /// Like a draw, refused with "price_changed" when the player saw another price: PriceOf has the right one then.
    Task<Outcome> Buy(std::string id, std::optional<Pay> pay = {});

    /// The totals that a match's result brought.
    void SetAfterMatch(int pieces, int billets);

    /// Why a draw or a purchase didn't work, in the player's words; empty when nobody needs to know.
    static std::string Explain(const Outcome& outcome);

private:
    Task<Reply<WalletState>> Read() override;
    /// What an answer leaves out stays as it was.
    WalletState Completed(WalletState answer);
    /// The answer of "price_changed" is a whole wallet, too.
    void TakePrices(WalletState answer);
    Task<Outcome> ReadBooks();  // with the collection

    double heardAt = 0;                                    // by the SleeplessClock
    std::map<std::pair<std::string, Pay>, int> newPrices;  // by item
};

}  // namespace Vorlane
