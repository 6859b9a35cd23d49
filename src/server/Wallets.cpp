/*
 * Reads and changes the players' three currencies. Payments go through Earn with negative amounts,
 * so one place updates the balance and writes the ledger row, both in the caller's transaction.
 * Describe gathers the balance, prices and today's income for the phone.
 */
#include "server/Wallets.h"

#include "server/DrawPool.h"

namespace Vorlane {

Money Wallets::Of(Work& work, const std::string& account) {
    const auto row =
        work.store.Row<int, int, int>("SELECT pieces, billets, jetons FROM wallets WHERE account = ?", account);
    if (!row) return {};
    const auto& [pieces, billets, jetons] = *row;
    return {pieces, billets, jetons};
}

void Wallets::Earn(Work& work, const std::string& account, Money money, const std::string& why,
                   const std::string& ref) {
    const auto& [pieces, billets, jetons] = money;
    // An empty amount leaves no ledger row. Tidying takes a row there as a sign that the account
    // once had money.
    if (!pieces && !billets && !jetons) return;
    work.store.Run(
        "UPDATE wallets SET pieces = pieces + ?, billets = billets + ?, jetons = jetons + ? WHERE account = ?", pieces,
        billets, jetons, account);
    work.store.Run("INSERT INTO ledger (account, at, why, ref, pieces, billets, jetons) VALUES (?, ?, ?, ?, ?, ?, ?)",
                   account, work.now, why, ref, pieces, billets, jetons);
}

void Wallets::Pay(Work& work, const std::string& account, Money price, const std::string& why, const std::string& ref) {
    const Money have = Of(work, account);
    // Each currency must suffice by itself; one can't stand in for another. With 300 pieces and a
    // price of 200, Earn gets -200 and leaves 100.
    if (have.pieces < price.pieces || have.billets < price.billets || have.jetons < price.jetons)
        throw Refusal{"not_enough"};
    Earn(work, account, {-price.pieces, -price.billets, -price.jetons}, why, ref);
}

Wallets::Income Wallets::TodaysIncome(Work& work, const std::string& account) {
    const auto row = work.store.Row<int64_t, int, int>(
        "SELECT pieces_day, pieces_today, wins_today FROM wallets WHERE account = ?", account);
    // Without a row, the stored day is 0, which counts as long past and gives an income of zero.
    const auto& [stored, pieces, wins] = row.value_or(std::tuple{int64_t(0), 0, 0});
    const int64_t day = work.LastDay(stored, "UPDATE wallets SET pieces_day = ? WHERE account = ?", account);
    // If today is day 100, a stored 99 gives zeros for day 100. A stored 101, left by a clock that
    // was set back, keeps its day and sums, so the daily limit still holds. A stored 105 has been
    // corrected to 100 by LastDay, and its sums count for today.
    return day < work.Today() ? Income{work.Today()} : Income{day, pieces, wins};
}

WalletState Wallets::Describe(Work& work, const std::string& account) {
    const int pity = work.store.Value<int>("SELECT pity FROM wallets WHERE account = ?", account).value_or(0);
    const Money money = Of(work, account);
    const auto& draws = work.settings.draws;
    return {.ok = true,
            .pieces = money.pieces,
            .billets = money.billets,
            .jetons = money.jetons,
            .prices = draws.prices,
            .draw_odds = draws.odds,
            .draw_pool = DrawPool::Describe(draws.odds),
            .pieces_today = TodaysIncome(work, account).pieces,
            .pieces_per_day = work.settings.matches.pieces_per_day,
            .draw_rules = DrawRules{pity, draws.pity_limit, draws.batch_size, true, true}};
}

// Returned, not thrown as a Refusal, so the answer can carry the whole wallet. It doesn't by
// itself roll back anything, so call it before making changes.
WalletState Wallets::PriceChanged(Work& work, const std::string& account, int price) {
    WalletState wallet = Describe(work, account);
    wallet.ok = false;
    wallet.error = "price_changed";
    wallet.price = price;
    return wallet;
}

}  // namespace Vorlane
