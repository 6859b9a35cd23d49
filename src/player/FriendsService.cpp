/*
 * Sends friend changes to the server and keeps the list in step with it. Add, AddById and Remove
 * turn down useless input without a call, then go through Change, which reads the notices and the
 * list again. Notices on the live channel start the same reading when another player acts.
 */
#include "player/FriendsService.h"

#include "backend/Backend.h"
#include "backend/LiveChannel.h"
#include "base/Text.h"
#include "player/CodeTexts.h"
#include "player/NoticeService.h"

namespace Vorlane {

FriendsService::FriendsService() {
    The<LiveChannel>().MessageReceived.Add(this, [this](std::string_view about, JsonView fields) {
        if (about != "notice") return;
        const auto code = fields["notice"]["code"].Integer();
        if (code == int(NoticeCode::FriendRequest) || code == int(NoticeCode::FriendAccepted)) ReadAgain();
    });
}

Task<Reply<FriendList>> FriendsService::Read() {
    auto reply = co_await Backend::Call<FriendList>("friends_list", Nothing(), RetryPolicy::ForPlayer());
    // Only a refusal leads to the second procedure. Other failures, such as Offline, go back to
    // the caller as they are.
    if (reply.outcome.end == Outcome::Refused) reply = co_await Backend::Call<FriendList>("friend_links");
    co_return reply;
}

Task<Outcome> FriendsService::Add(std::string username) {
    const std::string name = Trim(username);
    if (name.empty()) co_return Outcome::Refusal("unknown");
    // Names are compared without case: "PLAYER7" typed by "Player7" is refused here, with no call
    // to the server.
    if (EqualsIgnoreCase(name, The<BackendSession>().Username())) co_return Outcome::Refusal("self");
    co_return co_await Change("friend_add", {.usernames = {name}});
}

Task<Outcome> FriendsService::AddById(std::string userId) {
    if (userId.empty()) co_return Outcome::Refusal("unknown");
    if (userId == The<BackendSession>().UserId()) co_return Outcome::Refusal("self");
    co_return co_await Change("friend_add", {.ids = {userId}});
}

Task<Outcome> FriendsService::Remove(std::string userId) {
    if (userId.empty()) co_return Outcome::Refusal("unknown");
    co_return co_await Change("friend_remove", {.ids = {userId}});
}

Task<Outcome> FriendsService::Change(std::string procedure, FriendCall call) {
    const auto reply = co_await Backend::Call(procedure, call, RetryPolicy::ForPlayer());
    // Stale means that the account has changed, so the lists of the player who asked are no longer
    // needed.
    if (reply.outcome.end == Outcome::Stale) co_return reply.outcome;
    The<NoticeService>().ReadAgain();  // the server has deleted the notices of answered requests
    // Refused changes get here too. The wait lets the list be read before the caller goes on, but
    // the caller gets the outcome of the change, not of this reading.
    co_await ReadAgain();
    co_return reply.outcome;
}

std::string FriendsService::Explain(const Outcome& outcome) {
    static constexpr CodeText Refusals[] = {{"unknown", "Friends_Unknown", "Aucun joueur ne porte ce pseudo."},
                                            {"already", "Friends_Already", "Ce joueur est déjà dans ta liste."},
                                            {"blocked", "Friends_Blocked", "Ce joueur n'accepte pas ta demande."},
                                            {"full", "Friends_Full", "Ta liste d'amis est pleine."},
                                            {"too_many", "Friends_TooMany", "Trop d'invitations. Réessaie plus tard."},
                                            {"self", "Friends_Yourself", "C'est toi !"},
                                            {"", "Start_ERR_UNKNOWN", "Une erreur est survenue. Réessaie."}};
    return ExplainOutcome(outcome, Refusals);
}

}  // namespace Vorlane
