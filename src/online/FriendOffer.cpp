/*
 * Puts a friend request button on the end screen and keeps it in step with the friends list. Add
 * connects the button and starts LoadFriends; from then on UpdateButton follows changes of the
 * list, and a click runs SendRequest. UpdateButton does nothing until the list is known or while a
 * request is under way.
 */
#include "online/FriendOffer.h"

#include <algorithm>

#include "base/Texts.h"
#include "engine/World.h"
#include "engine/ui/QuickTaps.h"
#include "match_hud/MatchEndScreen.h"
#include "player/FriendsService.h"
#include "ui/GameUi.h"

namespace Vorlane {

void FriendOffer::Add(Match::Runtime::MatchEndScreen& screen, const OnlinePlayer& opponent) {
    // A computer opponent or one without an id cannot be asked.
    if (opponent.user_id.empty() || opponent.bot) return;
    auto& offer = screen.AddSibling<FriendOffer>();
    offer.userId = opponent.user_id;
    offer.button = screen.AddOffer("Bouton Ajouter ami");
    offer.button->AddSibling<DeliberateTaps>();
    offer.button->Clicked.Add(&offer, &FriendOffer::SendRequest);
    The<FriendsService>().Changed.Add(&offer, &FriendOffer::UpdateButton);
    offer.LoadFriends();
}

Task<> FriendOffer::LoadFriends() {
    // If loading fails, UpdateButton returns at once and leaves the button as it is.
    friendsKnown = bool(co_await The<FriendsService>().Refresh());
    UpdateButton();
}

/// Updates the button when the opponent sends or accepts a request meanwhile.
void FriendOffer::UpdateButton() {
    if (!friendsKnown || requesting) return;
    const auto& friends = The<FriendsService>().Current().friends;
    const auto link = std::ranges::find(friends, userId, &FriendEntry::user_id);
    // Read before SetButton, which shows the button. Someone who was a friend from the start
    // matches no branch below, so no button appears for them.
    const bool offered = button->Object().Active();
    requestReceived = link != friends.end() && link->state == FriendState::AskedBy;
    if (link == friends.end())
        SetButton(Texts::Get("End_AddFriend", "AJOUTER EN AMI"), true);
    else if (requestReceived)
        SetButton(Texts::Get("End_AcceptFriend", "ACCEPTER SA DEMANDE"), true);
    else if (link->state == FriendState::Asked)
        SetButton(Texts::Get("End_FriendSent", "DEMANDE ENVOYÉE"), false);
    else if (link->state == FriendState::Friends && offered)
        SetButton(Texts::Get("End_NowFriends", "VOUS ÊTES AMIS"), false);
}

Task<> FriendOffer::SendRequest() {
    // Keeps a list change during the request from opening the button again.
    requesting = true;
    button->SetInteractable(false);
    const Outcome sent = co_await The<FriendsService>().AddById(userId);
    // Adding someone who has already asked accepts their request, hence friends at once.
    if (sent && requestReceived)
        SetButton(Texts::Get("End_NowFriends", "VOUS ÊTES AMIS"), false);
    else if (sent)
        SetButton(Texts::Get("End_FriendSent", "DEMANDE ENVOYÉE"), false);
    else if (sent.code == "already")
        SetButton(Texts::Get("End_AlreadyFriend", "DÉJÀ AMIS"), false);
    else
        SetButton(Texts::Get("End_FriendFailed", "IMPOSSIBLE POUR LE MOMENT"), false);
    requesting = false;
}

void FriendOffer::SetButton(const std::string& text, bool open) {
    button->Object().SetActive(true);
    GameUi::Caption(*button).SetText(text);
    button->SetInteractable(open);
}

}  // namespace Vorlane
