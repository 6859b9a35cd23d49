#include "online/FriendOffer.h"

#include <algorithm>

#include "base/Texts.h"
#include "engine/World.h"
#include "match_hud/MatchEndScreen.h"
#include "player/FriendsService.h"
#include "ui/GameUi.h"

namespace Vorlane {

void FriendOffer::Add(Match::Runtime::MatchEndScreen& screen, const OnlinePlayer& opponent) {
    if (opponent.user_id.empty() || opponent.bot) return;
    auto& offer = screen.AddSibling<FriendOffer>();
    offer.userId = opponent.user_id;
    offer.button = screen.AddOffer("Bouton Ajouter ami");
    offer.Prepare();
}

Task<> FriendOffer::Prepare() {
    auto& friends = The<FriendsService>();
    if (!co_await friends.Refresh()) co_return;
    const auto& known = friends.Current().friends;
    const auto link = std::ranges::find(known, userId, &FriendEntry::user_id);
    const bool linked = link != known.end();
    if (linked && (link->state == FriendState::Friends || link->state == FriendState::Blocked)) co_return;
    button->Object().SetActive(true);
    if (linked && link->state == FriendState::Asked)
        co_return Say(Texts::Get("End_FriendSent", "DEMANDE ENVOYÉE"), false);
    hasAsked = linked;
    Say(hasAsked ? Texts::Get("End_AcceptFriend", "ACCEPTER SA DEMANDE")
                 : Texts::Get("End_AddFriend", "AJOUTER EN AMI"),
        true);
    button->Clicked.Add(this, &FriendOffer::Ask);
}

Task<> FriendOffer::Ask() {
    button->SetInteractable(false);
    const Outcome asked = co_await The<FriendsService>().AddById(userId);
    if (asked && hasAsked)
        Say(Texts::Get("End_NowFriends", "VOUS ÊTES AMIS"), false);
    else if (asked)
        Say(Texts::Get("End_FriendSent", "DEMANDE ENVOYÉE"), false);
    else if (asked.code == "already")
        Say(Texts::Get("End_AlreadyFriend", "DÉJÀ AMIS"), false);
    else
        Say(Texts::Get("End_FriendFailed", "IMPOSSIBLE POUR LE MOMENT"), false);
}

void FriendOffer::Say(const std::string& text, bool open) {
    GameUi::Caption(*button).SetText(text);
    button->SetInteractable(open);
}

}  // namespace Vorlane
