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
    offer.button->Clicked.Add(&offer, &FriendOffer::Ask);
    The<FriendsService>().Changed.Add(&offer, &FriendOffer::Follow);
    offer.Prepare();
}

Task<> FriendOffer::Prepare() {
    known = bool(co_await The<FriendsService>().Refresh());
    Follow();
}

/// Updates the button when the opponent sends or accepts a request meanwhile.
void FriendOffer::Follow() {
    if (!known || asking) return;
    const auto& friends = The<FriendsService>().Current().friends;
    const auto link = std::ranges::find(friends, userId, &FriendEntry::user_id);
    const bool offered = button->Object().Active();
    hasAsked = link != friends.end() && link->state == FriendState::AskedBy;
    if (link == friends.end())
        Say(Texts::Get("End_AddFriend", "AJOUTER EN AMI"), true);
    else if (hasAsked)
        Say(Texts::Get("End_AcceptFriend", "ACCEPTER SA DEMANDE"), true);
    else if (link->state == FriendState::Asked)
        Say(Texts::Get("End_FriendSent", "DEMANDE ENVOYÉE"), false);
    else if (link->state == FriendState::Friends && offered)
        Say(Texts::Get("End_NowFriends", "VOUS ÊTES AMIS"), false);
}

Task<> FriendOffer::Ask() {
    asking = true;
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
    asking = false;
}

void FriendOffer::Say(const std::string& text, bool open) {
    button->Object().SetActive(true);
    GameUi::Caption(*button).SetText(text);
    button->SetInteractable(open);
}

}  // namespace Vorlane
