#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "backend/Service.h"
#include "protocol/Wallet.h"

namespace Vorlane {

enum class Pay { Pieces, Billets, Jetons, Ads };  // coins, tickets, draw tokens, one watched video

/// The player's money, and the two ways to spend it: The<WalletService>(). The server decides everything. A draw is
/// noted on the phone before it is asked for: whatever gets lost, the same draw is asked again and paid once.
class WalletService : public Service<WalletState> {
public:
    Task<Outcome> EnsureLoaded();
    Task<Outcome> RefreshIfOlderThan(double seconds);

    int BalanceOf(Pay pay) const;
    int PriceOf(Pay pay) const;
    int PiecesPerDay() const;
    /// The server draws by the rules that the draw window states.
    bool DrawRulesReady() const;
    bool CanDraw(Pay pay, int count) const;

    /// A draw without an answer yet. Until it has one, only the same can be drawn.
    std::optional<DrawRequest> PendingDraw() const;
    static Pay PayOf(const DrawRequest& request);
    Task<Reply<std::vector<DrawnCard>>> Draw(Pay pay, int count);
    /// Without `pay`, for the item's first price.
    Task<Outcome> Buy(std::string item, std::optional<Pay> pay = {});
    /// The totals that a match result brought.
    void SetAfterMatch(int pieces, int billets);

    /// Why a draw or a purchase failed; empty when nobody needs to know.
    static std::string Explain(const Outcome& outcome);

    /// Draws that watched videos have earned, from whoever shows videos, and who is to ask anew once one was spent.
    static inline std::function<int()> CardCredits;
    static inline std::function<void()> CreditSpent;

private:
    Task<Reply<WalletState>> Read() override;
    void Forgotten() override { readAt = -1e9; }
    /// What an answer leaves out stays as it was.
    Reply<WalletState> Complete(Reply<WalletState> reply);
    std::string PendingKey() const;
    DrawRequest NoteDraw(Pay pay, int count);
    void ForgetDraw();

    double readAt = -1e9;  // real time
};

}  // namespace Vorlane
