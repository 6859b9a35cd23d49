#include "player/FriendsService.h"

#include "backend/Backend.h"
#include "backend/LiveChannel.h"
#include "base/Text.h"
#include "base/Texts.h"

namespace Vorlane {

FriendsService::FriendsService() {
    The<LiveChannel>().Heard.Add(this, [this](std::string_view about, JsonView fields) {
        if (about != "notice") return;
        const auto code = fields["notice"]["code"].Integer();
        if (code == int(NoticeCode::FriendRequest) || code == int(NoticeCode::FriendAccepted)) ReadAgain();
    });
}

Task<Reply<FriendList>> FriendsService::Read() {
    auto reply = co_await Backend::Call<FriendList>("friends_list", Nothing(), Patience::OfThePlayer());
    if (reply.outcome.end == Outcome::Refused) reply = co_await Backend::Call<FriendList>("friend_links");
    co_return reply;
}

Task<Outcome> FriendsService::Add(std::string username) {
    const std::string name = Trim(username);
    if (name.empty()) co_return Outcome::Refusal("unknown");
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
    const auto reply = co_await Backend::Call(procedure, call, Patience::OfThePlayer());
    if (reply.outcome.end != Outcome::Stale) co_await ReadAgain();
    co_return reply.outcome;
}

std::string FriendsService::Explain(const Outcome& outcome) {
    if (outcome || outcome.end == Outcome::Stale) return "";
    if (outcome.end == Outcome::Offline)
        return Texts::Get("Ranked_Offline", "Serveur injoignable. Vérifie ta connexion.");
    if (outcome.code == "unknown") return Texts::Get("Friends_Unknown", "Aucun joueur ne porte ce pseudo.");
    if (outcome.code == "already" || outcome.code == "blocked")
        return Texts::Get("Friends_Already", "Ce joueur est déjà dans ta liste.");
    if (outcome.code == "full") return Texts::Get("Friends_Full", "Ta liste d'amis est pleine.");
    if (outcome.code == "too_many") return Texts::Get("Friends_TooMany", "Trop d'invitations. Réessaie plus tard.");
    if (outcome.code == "self") return Texts::Get("Friends_Yourself", "C'est toi !");
    return Texts::Get("Start_ERR_UNKNOWN", "Une erreur est survenue. Réessaie.");
}

}  // namespace Vorlane
