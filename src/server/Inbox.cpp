/*
 * Stores rewards as rows per account and reward id, and turns the rows back into rewards. Id,
 * title and reason have columns of their own; amounts, items and text keys share one JSON text,
 * `Content`. Sending goes through `Put`, so only a reward that was really added causes a notice.
 */
#include "server/Inbox.h"

#include "server/Notices.h"

namespace Vorlane {
namespace {

struct Content {
    int pieces = 0, billets = 0, jetons = 0;
    std::vector<ItemCount> items;
    std::string title_key, reason_key;

    VORLANE_RECORD(pieces, billets, jetons, items, title_key, reason_key)
};

struct MoneyNotice {
    int billets = 0, pieces = 0;
    std::string title_key;

    VORLANE_RECORD(billets, pieces, title_key)
};

Reward Unpack(const std::tuple<std::string, std::string, std::string, std::string>& row) {
    const auto& [id, title, reason, text] = row;
    // Content that can't be read becomes an empty `Content`: the reward keeps its id, title and
    // reason but carries no amounts or items.
    Content content = FromJson<Content>(text).value_or(Content{});
    return {id,
            title,
            reason,
            content.pieces,
            content.billets,
            content.jetons,
            std::move(content.items),
            std::move(content.title_key),
            std::move(content.reason_key)};
}

}  // namespace

bool Inbox::Put(Work& work, const std::string& account, const Reward& reward) {
    // Filled by position, so the order must stay that of `Content`. `MoneyNotice` differs: billets
    // come before pieces.
    const Content content{reward.pieces, reward.billets,   reward.jetons,
                          reward.items,  reward.title_key, reward.reason_key};
    // An ignored duplicate changes no row, so the result is false. No columns are named, so the
    // values must follow the table's own order.
    return work.store.Run("INSERT OR IGNORE INTO inbox VALUES (?, ?, ?, ?, ?, ?)", account, reward.id, reward.title,
                          reward.reason, ToJson(content), work.now) > 0;
}

void Inbox::Send(Work& work, const std::string& account, const Reward& reward) {
    if (!Put(work, account, reward)) return;
    SendNotice(work, account, NoticeCode::RewardReady, reward.title,
               ToJson(MoneyNotice{reward.billets, reward.pieces, reward.title_key}));
}

std::vector<Reward> Inbox::List(Work& work, const std::string& account) {
    std::vector<Reward> rewards;
    // Oldest first; rowid settles the order of rewards put at the same moment.
    for (auto& row : work.store.Rows<std::string, std::string, std::string, std::string>(
             "SELECT id, title, reason, content FROM inbox WHERE account = ? ORDER BY at, rowid", account))
        rewards.push_back(Unpack(row));
    return rewards;
}

std::optional<Reward> Inbox::Find(Work& work, const std::string& account, const std::string& id) {
    const auto row = work.store.Row<std::string, std::string, std::string, std::string>(
        "SELECT id, title, reason, content FROM inbox WHERE account = ? AND id = ?", account, id);
    if (!row) return {};
    return Unpack(*row);
}

}  // namespace Vorlane
