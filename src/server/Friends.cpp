#include <algorithm>

#include "server/Accounts.h"
#include "server/Notices.h"
#include "server/Procedures.h"
#include "server/Topics.h"

namespace Vorlane {
namespace {

constexpr int MostLinks = 100;
constexpr int64_t RefusalLife = 7 * GameDay::Seconds;  // one tap refuses, perhaps a friend
constexpr Attempts::Limit RequestsToOne{3, GameDay::Seconds}, Requests{60, 60 * 60};
constexpr Attempts::Limit FromAddressToOne{40, 60 * 60};  // a school class, or many accounts of one person

/// Incoming requests come last, so that they can't push friends off the list. Only friends see who is online.
FriendList ListFriends(Caller& caller, const FriendLinksCall& call) {
    FriendList list{.ok = true};
    for (auto& [id, name, state] : caller.store.Rows<std::string, std::string, int>(
             "SELECT a.id, a.name, f.state FROM friends f JOIN accounts a ON a.id = f.other WHERE f.account = ? AND "
             "f.state <> ? ORDER BY f.state = ?, a.name_folded LIMIT ?",
             caller.account, int(FriendState::Blocked), int(FriendState::AskedBy),
             std::clamp(call.limit, 1, MostLinks)))
        list.friends.push_back(
            {id, name, FriendState(state) == FriendState::Friends && caller.live.IsOnline(id), FriendState(state)});
    return list;
}

std::optional<FriendState> StateOf(Work& work, const std::string& account, const std::string& other) {
    const auto state = work.store.Value<int>(
        "SELECT state FROM friends WHERE account = ? AND other = ? AND (until IS NULL OR until > ?)", account, other,
        work.now);
    if (!state) return {};
    return FriendState(*state);
}

void SetState(Work& work, const std::string& account, const std::string& other, FriendState state) {
    work.store.Run("INSERT OR REPLACE INTO friends (account, other, state) VALUES (?, ?, ?)", account, other,
                   int(state));
}

void Refuse(Caller& caller, const std::string& other) {
    SetState(caller, caller.account, other, FriendState::Blocked);
    caller.store.Run("UPDATE friends SET until = ? WHERE account = ? AND other = ?", caller.now + RefusalLife,
                     caller.account, other);
}

void SendFriendNotice(Caller& caller, const std::string& other, NoticeCode code) {
    const std::string name = NameOf(caller, caller.account);
    SendNotice(caller, other, code, "", ToJson(FriendNotice{name, caller.account, name}), caller.account);
}

/// Incoming requests and refused players don't count towards the limit.
void RefuseFullList(Caller& caller) {
    const int links = *caller.store.Value<int>("SELECT count(*) FROM friends WHERE account = ? AND state IN (?, ?)",
                                               caller.account, int(FriendState::Friends), int(FriendState::Asked));
    if (links >= MostLinks) throw Refusal{"full"};
}

/// Limits requests per account, per receiver and per address: repeated requests would flood the receiver's notices.
void RefuseTooManyRequests(Caller& caller, const std::string& other) {
    Attempts::Limits limits{{"friend requests of " + caller.account, Requests},
                            {"friend requests of " + caller.account + " to " + other, RequestsToOne}};
    if (!caller.address.empty())
        limits.push_back({"friend requests from " + caller.address + " to " + other, FromAddressToOne});
    caller.RefuseTooMany(limits);
}

/// Deletes the notices of a request in either direction, once it is answered or withdrawn.
void DeleteRequestNotices(Caller& caller, const std::string& other) {
    caller.store.Run(
        "DELETE FROM notices WHERE code = ?3 AND ((account = ?1 AND sender = ?2) OR (account = ?2 AND sender = ?1))",
        caller.account, other, int(NoticeCode::FriendRequest));
}

/// If the other player has already sent a request, both become friends. A player who was refused can't ask again for a
/// week, a removed friend never, but the one who did that can.
void AddById(Caller& caller, const std::string& other) {
    if (other == caller.account) throw Refusal{"self"};
    const auto mine = StateOf(caller, caller.account, other), theirs = StateOf(caller, other, caller.account);
    if (theirs == FriendState::Blocked) throw Refusal{"blocked"};
    if (mine == FriendState::Friends || mine == FriendState::Asked) throw Refusal{"already"};
    RefuseFullList(caller);
    if (mine == FriendState::AskedBy) {
        SetState(caller, caller.account, other, FriendState::Friends);
        SetState(caller, other, caller.account, FriendState::Friends);
        DeleteRequestNotices(caller, other);
        return SendFriendNotice(caller, other, NoticeCode::FriendAccepted);
    }
    RefuseTooManyRequests(caller, other);
    SetState(caller, caller.account, other, FriendState::Asked);
    SetState(caller, other, caller.account, FriendState::AskedBy);
    SendFriendNotice(caller, other, NoticeCode::FriendRequest);
}

/// Phones name one player at a time, by id or by name.
Nothing AddFriend(Caller& caller, const FriendCall& call) {
    if (call.ids.size() + call.usernames.size() != 1) throw Refusal{"bad_request"};
    const std::string id =
        call.usernames.empty()
            ? call.ids[0]
            : caller.store
                  .Value<std::string>("SELECT id FROM accounts WHERE name_folded = ?", FoldName(call.usernames[0]))
                  .value_or("");
    if (!IsAccount(caller, id)) throw Refusal{"unknown", 404};
    AddById(caller, id);
    return {};
}

/// Also withdraws or declines a request.
Nothing RemoveFriend(Caller& caller, const FriendCall& call) {
    if (call.ids.size() != 1) throw Refusal{"bad_request"};
    const std::string& id = call.ids[0];
    const auto mine = StateOf(caller, caller.account, id);
    caller.store.Run(
        "DELETE FROM friends WHERE ((account = ?1 AND other = ?2) OR (account = ?2 AND other = ?1)) AND state <> ?3",
        caller.account, id, int(FriendState::Blocked));
    if (mine == FriendState::Friends) SetState(caller, caller.account, id, FriendState::Blocked);
    if (mine == FriendState::AskedBy) Refuse(caller, id);
    DeleteRequestNotices(caller, id);
    return {};
}

}  // namespace

void AddFriends(Procedures& procedures) {
    procedures.Add("friends_list", &ListFriends);
    procedures.Add("friend_links", &ListFriends);
    procedures.Add("friend_add", &AddFriend);
    procedures.Add("friend_remove", &RemoveFriend);
}

}  // namespace Vorlane
