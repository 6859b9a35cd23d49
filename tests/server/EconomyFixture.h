/*
 * Adds money and items to the server tests. Grants go straight into the store through
 * Wallets::Earn and Collections::Give, without a phone's request, while the reading helpers ask
 * the server as a phone does. Tests combine them: grant, make a call, then compare belongings or
 * check that balances still match their ledger.
 */
#pragma once
#include "ServerFixture.h"
#include "protocol/Collection.h"
#include "protocol/Rewards.h"
#include "protocol/Wallet.h"
#include "server/Collections.h"
#include "server/Wallets.h"

namespace Vorlane {

class EconomyTest : public ServerTest {
protected:
    Phone RichPhone() {
        Phone phone = NewPhone();
        Grant(phone, {1'000'000, 100'000, 10'000});
        return phone;
    }
    void Grant(const Phone& phone, Money money) {
        server->Do([&](Work& work) { Wallets::Earn(work, phone.id, money, "grant", ""); });
    }
    void GrantItem(const Phone& phone, const std::string& item, int qty) {
        server->Do([&](Work& work) { Collections::Give(work, phone.id, {item, qty}, "grant", ""); });
    }
    template <class T>
    T Stored(const char* sql) {
        // The query must return a row, because its first value is used without a check.
        T value{};
        server->Do([&](Work& work) { value = *work.store.Value<T>(sql); });
        return value;
    }
    /// Accounts whose balance differs from the sum of their ledger entries.
    int BrokenLedgers() {
        // Without ifnull, the sum over no entries would be NULL and the comparison neither true
        // nor false, so a balance without any entries would go unnoticed.
        return Stored<int>(
            "SELECT count(*) FROM wallets w WHERE (SELECT ifnull(sum(pieces), 0) FROM ledger WHERE account = "
            "w.account) <> pieces OR (SELECT ifnull(sum(billets), 0) FROM ledger WHERE account = w.account) <> billets "
            "OR (SELECT ifnull(sum(jetons), 0) FROM ledger WHERE account = w.account) <> jetons");
    }
    /// Everything that a player owns, as text: compare before and after a call.
    static std::string Belongings(Phone& phone) {
        WalletState wallet = phone.Ask<WalletState>("wallet_read");
        // The pool lists what can be drawn, not what the player has.
        wallet.draw_pool.reset();
        return ToJson(wallet) + ToJson(phone.Ask<CollectionReply>("collection_read")) +
               ToJson(phone.Ask<RewardsReply>("rewards_list")) + ToJson(phone.Ask<WheelReply>("lucky_wheel_status"));
    }
    WalletState Draw(Phone& phone, const std::string& pay, int count) {
        // The new Id() makes it a draw of its own; a repeated id would return the stored answer.
        return phone.Ask<WalletState>("wallet_draw", DrawRequest{pay, count, Id()});
    }
};

}  // namespace Vorlane
