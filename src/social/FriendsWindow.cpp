/*
 * Shows the player's friends and requests in a list, beside or below a form for adding somebody by
 * name. FriendsService owns the data: the window asks it to refresh, and its Changed event leads
 * to HandleFriendsChanged, which sorts the entries and refills the list if they differ from what
 * is shown. The buttons start coroutines that lock the pressed button, await the service and
 * report the result in a toast. The ids in highlighted and confirming decide how a row's buttons
 * look, so they must be set before the row is drawn.
 */
#include "social/FriendsWindow.h"

#include <algorithm>

#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Resources.h"
#include "engine/TaskTools.h"
#include "engine/ui/QuickTaps.h"
#include "online/OnlinePlay.h"
#include "online/VersionCheck.h"
#include "ui/Busy.h"
#include "ui/ClubDisc.h"
#include "ui/GameUi.h"
#include "ui/Landmarks.h"
#include "ui/Toast.h"

namespace Vorlane {
namespace {

constexpr float RowHeight = 168, RowGap = 16;
constexpr float ButtonEdge = 16;
constexpr Color OnlineColor = Color::Hex(0x8BE05A);

/// The width of the form beside the list.
float FormWidth(const Rect& page) {
    // In the layout with the form at the side, the form starts at 152, and Build begins the list
    // 32 after it: at 152 + 587 + 32 = 771 on a page wider than 2200, else at 152 + 470 + 32 =
    // 654.
    return page.Size().x > 2200 ? 587 : 470;
}

bool IsOnlineFriend(const FriendEntry& entry) {
    return entry.state == FriendState::Friends && entry.online;
}

// The group an entry is sorted into. Values below 2 are entries that can be acted on now, a
// request to accept or an online friend to challenge; HandleFriendsChanged relies on that. In a
// sorted list, 3 means an invitation the player has sent, because Sorted drops blocked players.
int OrderOf(const FriendEntry& entry) {
    if (entry.state == FriendState::AskedBy) return 0;
    if (entry.state == FriendState::Friends) return entry.online ? 1 : 2;
    return 3;
}

/// Widths of a row's two buttons; narrow rows have smaller buttons, to leave room for the name.
struct ButtonWidths {
    float main, second;

    explicit ButtonWidths(const Rect& row) : main(346), second(248) {
        if (row.Size().x < 1300) main = 296, second = 210;
    }
};

std::string Describe(const FriendEntry& entry) {
    if (entry.state == FriendState::Asked) return Texts::Get("Friends_Pending", "Invitation envoyée");
    if (entry.state == FriendState::AskedBy) return Texts::Get("Friends_WantsYou", "T'a invité");
    return entry.online ? Texts::Get("Friends_Online", "En ligne") : Texts::Get("Friends_Offline", "Hors ligne");
}

}  // namespace

std::vector<FriendEntry> FriendsWindow::Sorted(std::vector<FriendEntry> friends) {
    std::erase_if(friends, [](const FriendEntry& entry) { return entry.state == FriendState::Blocked; });
    // Compares the group first, then the name in lower case: an online "zoe" comes before an
    // offline "Adam". Entries with equal keys keep the order they came in.
    std::ranges::stable_sort(
        friends, {}, [](const FriendEntry& entry) { return std::pair(OrderOf(entry), ToLower(entry.username)); });
    return friends;
}

void FriendsWindow::OnStarted() {
    The<FriendsService>().Changed.Add(this, &FriendsWindow::HandleFriendsChanged);
    RefreshRegularly();
}

/// Polls, because the server doesn't announce who comes online.
Task<> FriendsWindow::RefreshRegularly() {
    for (;;) {
        // Waits first, because Build already loads the list. The next wait starts only when the
        // refresh has finished, so this loop never has two running.
        co_await Delay(10);
        co_await The<FriendsService>().Refresh();
    }
}

void FriendsWindow::Build(Rect& page) {
    const Vec2 size = page.Size();
    // A page less than twice as wide as it is high gets the form above the list: 1700 by 900 does,
    // while 2000 by 900 has them side by side.
    const bool tall = size.x < 2 * size.y;
    AddNameForm(page, tall);
    const Place place = tall ? Fill(25, 16, 25, 344) : Fill(152 + FormWidth(page) + 32, 16, 2, 52);
    Plate& panel = GameUi::Panel(page, "Liste d'amis", place, {.radius = 44, .depth = 14});
    panel.SetCatchesTouches(true);
    GameUi::Fabric(panel);
    emptyNote = Ui::Group(panel, "Personne");
    list = Ui::List<FriendEntry>(panel, {.place = Fill(24, 22, 24, 24), .cell = {0, RowHeight}, .gap = {0, RowGap}},
                                 [this](Rect& cell, const FriendEntry& entry) { AddRow(cell, entry); });
    // After a rebuild the list is new and empty. If shown kept its old value, HandleFriendsChanged
    // would find the same JSON and leave the list unfilled.
    shown.clear(), highlighted.clear();
    list->Load([this] { return Load(); });
    // Shows what the service already has without waiting for the refresh. AddNameForm must have
    // run by now, because HandleFriendsChanged also colours the form's button.
    if (The<FriendsService>().Loaded()) HandleFriendsChanged();
    const Vec2 corner = tall ? Vec2(58, -75) : Vec2(58, -110);
    GameUi::BackButton(page, Around({0, 1}, {116, 116}, corner)).Clicked.Add(this, &Window::Close);
}

void FriendsWindow::AddNameForm(Rect& page, bool tall) {
    const float width = FormWidth(page);
    const Place place = tall ? FromTop(52, 256, 25) : Place{{0, 0}, {0, 1}, {0, 0.5f}, {152, -18}, {width, -68}};
    Plate& card = GameUi::Panel(page, "Ajouter un ami", place,
                                {.top = Color::Hex(0x3F8FDC),
                                 .bottom = Color::Hex(0x22549C),
                                 .edge = Color::Hex(0x14305F),
                                 .radius = 44,
                                 .depth = 14});
    card.SetCatchesTouches(true);
    GameUi::Fabric(card, 0.09f);
    Ui::Box(card, "Amis",
            {.place = tall ? Around({0, 0.5f}, Vec2(176), {158, 2}) : At(Anchor::Top, Vec2(270), {0, -66}),
             .sprite = MatchUi::Art("Home/mode_friends"),
             .keepAspect = true});
    const Place field = tall ? Fill(280, 40, 624, 78) : FromBottom(184, 128, 32);
    name = GameUi::Field(card, "Pseudo", field, Texts::Get("Friends_NameHint", "Pseudo de ton ami"),
                         page.Size().x > 2200 || tall ? 44 : 34);
    name->limit = 32;
    name->SetText(typed, false);
    name->Changed.Add(this, [this](const std::string& text) { typed = text; });
    name->Submitted.Add(this, [this](const std::string&) { Add(); });
    add = GameUi::Button(
        card, "Ajouter",
        {.text = Texts::Get("Friends_Add", "AJOUTER"),
         .size = 64,
         .place = tall ? Place{{1, 0}, {1, 1}, {1, 0.5f}, {-40, -18}, {550, -116}} : FromBottom(30, 136, 32)});
    add->AddSibling<DeliberateTaps>();
    add->Clicked.Add(this, &FriendsWindow::Add);
    Landmarks::Set("add friend", {name->Get<Rect>(), add->Get<Rect>()});
    GameUi::Ribbon(card, Texts::Get("Friends_Title", "AMIS"), tall ? 700 : std::min(554.0f, width));
}

// --- the list ---

Task<Reply<std::vector<FriendEntry>>> FriendsWindow::Load() {
    // The reply carries the outcome of the refresh, but its value is the service's current list,
    // even when the refresh has failed.
    Reply<std::vector<FriendEntry>> reply(co_await The<FriendsService>().Refresh());
    reply.value = Sorted(The<FriendsService>().Current().friends);
    co_return reply;
}

/// Rebuilds the list only when something has changed, so that no button is replaced while it is pressed.
void FriendsWindow::HandleFriendsChanged() {
    if (!The<FriendsService>().Loaded()) {
        shown.clear();
        return list->Load([this] { return Load(); });  // the account has changed
    }
    FriendList all = The<FriendsService>().Current();
    all.friends = Sorted(std::move(all.friends));
    // Covers each entry's state as well as its name, so a friend who comes online counts as a
    // change.
    const std::string now = ToJson(all);
    if (now == shown) return;
    shown = now;
    // As the list is sorted, this finds either its first entry or nothing. That entry's main
    // button becomes golden; if there is nobody to accept or challenge, the button for adding a
    // friend is golden instead. It has to be settled before SetItems, because AddButtons reads
    // highlighted.
    const auto first = std::ranges::find_if(all.friends, [](const FriendEntry& entry) { return OrderOf(entry) < 2; });
    highlighted = first == all.friends.end() ? "" : first->user_id;
    add->Get<Plate>()->SetLook(GameUi::Look(highlighted.empty() ? Tone::Gold : Tone::Teal));
    list->SetItems(std::move(all.friends));
    ShowEmptyNote();
}

void FriendsWindow::ShowEmptyNote() {
    // Cleared on each call, so that notes don't pile up and the old one goes when the first friend
    // arrives. The items must be set before the call.
    GameUi::Clear(*emptyNote);
    if (!list->Items().empty()) return;
    Ui::Box(*emptyNote, "Salut",
            {.place = Around({0.5f, 0.64f}, Vec2(270)),
             .sprite = Resources::Load<Sprite>("Emotes/salut"),
             .keepAspect = true});
    GameUi::Text(*emptyNote, "Texte",
                 {.text = Texts::Get("Friends_Empty", "Aucun ami pour le moment. Ajoute un joueur par son pseudo."),
                  .size = 50,
                  .smallest = 38,
                  .place = Place{{0, 0.3f}, {1, 0.3f}, {0.5f, 0.5f}, {0, 0}, {-120, 150}},
                  .wrap = true});
}

void FriendsWindow::AddRow(Rect& cell, const FriendEntry& entry) {
    const bool isRequest = entry.state == FriendState::AskedBy, isOnline = IsOnlineFriend(entry);
    PlateLook look = GameUi::Look(Tone::Dark);
    look.radius = 32, look.gloss = 0.25f, look.shadow = 0;
    if (isRequest) look.top = Color::Hex(0x2C9188), look.bottom = Color::Hex(0x1B635F);
    Plate& row = GameUi::Panel(cell, "Ami " + entry.username, Fill(), look);
    AddPicture(row, entry);
    const ButtonWidths buttons(cell);
    const bool oneButton = entry.state == FriendState::Asked;
    // The space kept free of text at the right. In a wide row with two buttons it is 248 + 32 +
    // 346 + 16 + 4 = 646; the main button reaches 280 + 346 = 626 from the edge, which leaves 20
    // before the text. With one button it is 248 + 32 = 280.
    const float buttonsWidth = buttons.second + 2 * ButtonEdge + (oneButton ? 0 : buttons.main + ButtonEdge + 4);
    GameUi::Text(row, "Nom",
                 {.text = entry.username,
                  .size = 50,
                  .smallest = 34,
                  .place = Fill(172, 80, buttonsWidth, 18),
                  .color = Color(1, 1, 1, isRequest || isOnline ? 1 : 0.8f),
                  .align = Align::Left,
                  .ellipsis = true});
    GameUi::Text(row, "Etat",
                 {.text = Describe(entry),
                  .size = 40,
                  .place = Fill(172, 28, buttonsWidth, 92),
                  .color = isRequest  ? GameUi::Gold
                           : isOnline ? OnlineColor
                                      : GameUi::Muted,
                  .align = Align::Left});
    AddButtons(row.GetRect(), entry);
}

void FriendsWindow::AddPicture(Component& row, const FriendEntry& entry) {
    const Place place = Around({0, 0.5f}, Vec2(114), {84, 5});
    if (entry.state == FriendState::AskedBy) {
        Ui::Box(row, "Demande", {.place = place, .sprite = MatchUi::Art("Online/friend_request"), .keepAspect = true});
        return;
    }
    Plate& disc = AddClubDisc(row, 0, entry.username, ClubSide::Player, place);
    if (!IsOnlineFriend(entry)) {
        PlateLook grey = disc.Look();
        grey.top = Color::Hex(0x93A7AB), grey.bottom = Color::Hex(0x6A8187), grey.edge = Color::Hex(0x3F555B);
        disc.SetLook(grey);
        return;
    }
    GameUi::Panel(disc, "Presence", Around({0.97f, 0.14f}, Vec2(38)),
                  {.top = OnlineColor,
                   .bottom = Color::Hex(0x57B02E),
                   .radius = 19,
                   .line = 5,
                   .depth = 0,
                   .gloss = 0,
                   .shadow = 0});
}

void FriendsWindow::AddButtons(Rect& row, const FriendEntry& entry) {
    const auto place = [](float right, float width) {
        return Place{{1, 0}, {1, 1}, {1, 0.5f}, {-right, 3}, {width, -26}};
    };
    // The row fills its cell, so these are the same widths that AddRow reserved.
    const ButtonWidths widths(row);
    const bool isRequest = entry.state == FriendState::AskedBy;
    if (entry.state != FriendState::Asked) {
        auto& main = GameUi::Button(
            row, "Bouton principal",
            {.text = isRequest ? Texts::Get("Friends_Accept", "ACCEPTER") : Texts::Get("Friends_Challenge", "DÉFIER"),
             .size = 50,
             .tone = entry.user_id == highlighted ? Tone::Gold : Tone::Teal,
             .place = place(widths.second + 2 * ButtonEdge, widths.main)});
        main.AddSibling<DeliberateTaps>();
        // A request can be accepted whether or not the sender is online, but only an online friend
        // can be challenged.
        main.SetInteractable(isRequest || entry.online);
        // Captures a copy of the entry, since the one passed in belongs to the list and may be
        // replaced before the tap.
        main.Clicked.Add(this, [this, entry, isRequest, button = Ref<Button>(main)] {
            if (isRequest)
                Accept(entry.user_id, button);
            else
                Challenge(entry.user_id, entry.username, button);
        });
    }
    const std::string word = isRequest                           ? Texts::Get("Friends_Refuse", "Refuser")
                             : entry.state == FriendState::Asked ? Texts::Get("Friends_CancelInvite", "Annuler")
                             : confirming == entry.user_id       ? Texts::Get("Shop_Confirm", "CONFIRMER ?")
                                                                 : Texts::Get("Friends_Remove", "Retirer");
    auto& second = GameUi::Button(
        row, "Bouton second",
        {.tone = confirming == entry.user_id ? Tone::Red : Tone::Dark, .place = place(ButtonEdge, widths.second)});
    second.AddSibling<DeliberateTaps>();
    Rect& content = Ui::Group(second, "Contenu", Fill(14, 14, 14, 4));
    GameUi::Text(content, "Texte", {.text = word, .size = 42, .smallest = 26});
    second.Clicked.Add(this, [this, entry, button = Ref<Button>(second)] { PressSecond(entry, *button); });
}

// --- actions ---

Task<> FriendsWindow::Add() {
    if (Trim(name->Text()).empty()) {
        Toast::Show(Texts::Get("Friends_NameRequired", "Entre le pseudo de ton ami."));
        co_return;
    }
    const Busy busy(*add);
    if (!busy) co_return;
    // The field is emptied only after success, so that a mistyped name can be corrected and sent
    // again.
    const Outcome outcome = co_await The<FriendsService>().Add(name->Text());
    if (!outcome) co_return Toast::Show(FriendsService::Explain(outcome));
    name->SetText("");
    Toast::Show(Texts::Get("Friends_Sent", "Invitation envoyée."));
}

Task<> FriendsWindow::Accept(std::string id, Ref<Button> button) {
    const Busy busy(*button);
    if (!busy) co_return;
    Toast::Show(FriendsService::Explain(co_await The<FriendsService>().Accept(id)));
}

// The id and name are taken by value, because the coroutine goes on after the tap's handler has
// returned, and the row may be redrawn meanwhile.
Task<> FriendsWindow::Challenge(std::string id, std::string friendName, Ref<Button> button) {
    const Busy busy(*button);
    if (!busy) co_return;
    const Outcome outcome = co_await The<OnlinePlay>().Challenge(id, friendName);
    // Success and a stale outcome need no message. Otherwise OnlinePlay's explanation goes first,
    // then the one for too_many. Only the remaining failures reach the general message and the
    // refresh, which updates an online state that may be out of date.
    if (outcome || outcome.end == Outcome::Stale) co_return;
    if (const std::string why = OnlinePlay::Explain(outcome); !why.empty()) co_return Toast::Show(why);
    if (outcome.code == "too_many") co_return Toast::Show(FriendsService::Explain(outcome));
    Toast::ShowFailure(outcome,
                       outcome.code == "match_active"
                           ? Texts::Get("Friends_Busy", "{0} joue en ce moment.", {friendName})
                           : Texts::Get("Friends_InviteFailed", "Défi impossible. Ton ami est peut-être hors ligne."));
    The<FriendsService>().Refresh();
}

/// Removing a friend takes a second tap on the same button.
void FriendsWindow::PressSecond(const FriendEntry& entry, Button& button) {
    // Only removing a friend needs the second tap; refusing a request or withdrawing an invitation
    // happens at once.
    const bool sure = entry.state != FriendState::Friends || confirming == entry.user_id;
    if (sure) {
        Remove(entry.user_id, button);
        return;
    }
    // confirming already holds the new id when the old row is redrawn. If A was waiting and B is
    // tapped, A goes back to "Retirer" and B shows "CONFIRMER ?".
    RefreshRow(std::exchange(confirming, entry.user_id));
    RefreshRow(entry.user_id);
    EndConfirmation(++confirmations);
}

void FriendsWindow::RefreshRow(const std::string& id) {
    // Looked up by id each time, because a change of the list may have moved or removed the row.
    // An id that isn't listed is ignored.
    const auto& items = list->Items();
    const auto found = std::ranges::find(items, id, &FriendEntry::user_id);
    if (found != items.end()) list->Refresh(int(found - items.begin()));
}

Task<> FriendsWindow::EndConfirmation(int number) {
    co_await Delay(3);
    // If A was tapped as number 1 and B as number 2, A's timeout finds 1 != 2 and leaves B's
    // question alone. confirming is emptied before the redraw, so that the button gets its normal
    // word back.
    if (number == confirmations) RefreshRow(std::exchange(confirming, ""));
}

Task<> FriendsWindow::Remove(std::string id, Ref<Button> button) {
    ++confirmations;  // the confirmation is done: ignore its timeout
    Outcome outcome;
    {
        // Lives in a block of its own, so that the button is released before RefreshRow redraws
        // its row.
        const Busy busy(*button);
        if (!busy) co_return;
        outcome = co_await The<FriendsService>().Remove(id);
    }
    // Another friend may have been tapped during the request, and that question must stay. For
    // this one the question ends even if the removal failed.
    if (confirming == id) confirming.clear();
    RefreshRow(id);
    Toast::Show(FriendsService::Explain(outcome));
}

}  // namespace Vorlane
