/*
 * Holds the collection and carries its changes to the server, then edits the local copy from the
 * answers. Changes of squad and skins take turns, while spending an item goes through a pending
 * record that makes a repeat count once. A chosen lineup is shown from `unsaved` until its newest
 * request has ended. Where an answer leaves doubt about the real state, the collection is read
 * again. Once loaded, each change is also stored in the preferences with the player's id, and
 * restored from there at the start and after an account change.
 */
#include "player/CollectionService.h"

#include <algorithm>

#include "backend/Backend.h"
#include "backend/ServerLink.h"
#include "base/Text.h"
#include "engine/Preferences.h"
#include "match/Formation.h"
#include "player/EmoteChoice.h"
#include "player/PaidCall.h"
#include "player/ResourceDownloads.h"

namespace Vorlane {

namespace {

constexpr char SquadKey[] = "collection.squad", FormationKey[] = "collection.formation";
constexpr char ItemsKey[] = "collection.items";  // everything else that is known
constexpr char OwnerKey[] = "collection.owner";  // id of the player

/// Sorted and cut to the size of a squad, whatever was saved or sent. A card that this version of the game doesn't know
/// is left out: the player couldn't see it, and so not replace it.
std::vector<std::string> Normalized(std::vector<std::string> squad) {
    // Unknown cards go first, so that they take no place from known ones when the squad is cut to
    // size.
    std::erase_if(squad, [](const std::string& id) { return !CollectionCatalog::FindPlayer(id); });
    auto cards = SquadRules::Arrange(squad);
    if (cards.size() > SquadRules::Size) cards.resize(SquadRules::Size);
    return cards;
}

std::string StandardLabel(std::string_view formation) {
    return Match::Formation::StandardFromSaved(formation).Label();
}

PaidCall<UseRequest> Spending() {
    return {"collection_use", "collection.use.pending."};
}

/// Items that this version of the game doesn't know are left to the server.
bool IsReady(const std::string& id) {
    const CollectionItem* item = CollectionCatalog::Find(id);
    return !item || The<ResourceDownloads>().IsReady(*item);
}

}  // namespace

CollectionService::CollectionService() {
    // Comes before the handler below is added, so restoring the stored state can't write it back.
    LoadStored();
    Changed.Add(this, [this] {
        if (Loaded()) Store();
    });
    // A change whose answer was lost may have been made.
    The<ServerLink>().AvailabilityChanged.Add(this, [this](bool available) {
        if (available) Refresh();
    });
}

Task<Outcome> CollectionService::EnsureLoaded() {
    if (Loaded()) co_return Outcome();
    co_return co_await Refresh();
}

Task<Reply<PlayerCollection>> CollectionService::Read() {
    auto reply = co_await Backend::Call<PlayerCollection>("collection_read");
    if (!reply) co_return reply;
    // During a use, the pending record must stay: this answer may have been made before the item
    // was spent.
    if (!Using()) Spending().Forget();  // the player now sees whether the item was spent
    reply->squad = Normalized(reply->squad);
    reply->formation = StandardLabel(reply->formation);
    co_return reply;
}

std::string CollectionService::EquippedOf(CollectionSpace space) const {
    // The chosen emote is kept by `EmoteChoice`, not in the equipped set.
    if (space == CollectionSpace::Emotes) return EmoteChoice::Selected();
    const std::string* equipped = Current().equipped.Find(CollectionItem::SkinKind(space));
    if (equipped && !equipped->empty()) return *equipped;
    const CollectionItem* standard = CollectionCatalog::DefaultOf(space);
    return standard ? standard->id : "";
}

CollectionService::Count CollectionService::Progress(CollectionSpace space) const {
    Count count;
    for (const CollectionItem* item : Current().Shelf(space)) {
        if (item->stacks) continue;  // consumables don't count
        ++count.all;
        count.owned += Current().Has(item->id);
    }
    return count;
}

/// One at a time, so that the player's last choice also reaches the server last.
template <class Request>
Task<Reply<CollectionReply>> CollectionService::Write(std::string procedure, Request request) {
    // Counted before waiting for the turn: if the account changes in the queue, the request would
    // otherwise be written to the next player's collection.
    const int accountChanges = The<BackendSession>().AccountChanges();
    // Held until this coroutine ends, so the next change waits for the answer to this one.
    const auto turn = co_await writing.Enter();
    if (The<BackendSession>().AccountChanges() != accountChanges) co_return Outcome{Outcome::Stale};
    co_return co_await Backend::Call<CollectionReply>(std::move(procedure), std::move(request),
                                                      RetryPolicy::ForPlayer());
}

Task<Outcome> CollectionService::Equip(CollectionSpace space, std::string id) {
    if (space == CollectionSpace::Emotes) {
        if (!EmoteChoice::Select(id)) co_return Outcome::Refusal("not_owned");
        Changed();
        co_return Outcome();
    }
    const std::string kind(CollectionItem::SkinKind(space));
    if (kind.empty()) co_return Outcome::Refusal("invalid_kind");
    if (!IsReady(id)) co_return Outcome::Refusal("not_downloaded");
    const CollectionItem* standard = CollectionCatalog::DefaultOf(space);
    // The default is sent as an empty id. This comes after the download check, which needs the
    // real id.
    if (standard && standard->id == id) id.clear();

    auto reply = co_await Write("equip_set", EquipRequest{kind, id});
    // An answer without a set leaves an empty one, for which `EquippedOf` falls back to the
    // defaults.
    if (reply) Edit([&](PlayerCollection& mine) { mine.equipped = reply->equipped.value_or(EquippedSet()); });
    if (reply.outcome.end == Outcome::Refused) ReadAgain();  // another phone may have changed the collection
    co_return reply.outcome;
}

Task<Outcome> CollectionService::SetSquad(std::vector<std::string> cards, std::string formation) {
    const Outcome outcome = co_await SaveSquad(std::move(cards), std::move(formation));
    // Raised for every outcome, also for refusals made before anything was sent. By then
    // `SaveSquad` has updated the lineup that listeners will read.
    SquadSaved(outcome);
    co_return outcome;
}

Task<Outcome> CollectionService::SaveSquad(std::vector<std::string> cards, std::string formation) {
    if (cards.empty()) co_return Outcome::Refusal("invalid_squad");
    const auto& before = Current().squad;  // its cards may have lost their picture since
    const auto mayPlay = [&](const std::string& id) {
        return std::ranges::find(before, id) != before.end() || IsReady(id);
    };
    if (!std::ranges::all_of(cards, mayPlay)) co_return Outcome::Refusal("not_downloaded");
    if (formation.empty()) formation = Formation();
    // The last two fields are the lineup being replaced, so this must be built before `unsaved` is
    // set below. If an earlier choice is still being saved, that one is named as the predecessor.
    const SquadRequest request{cards, formation, Squad(), Formation()};
    // Numbers the requests so that only the newest may clear `unsaved`. If choice 2 is made while
    // choice 1 is being saved, the end of request 1 finds the counter at 2 and leaves choice 2 on
    // the screen.
    const int thisRequest = ++squadRequests;
    unsaved = Lineup{Normalized(cards), StandardLabel(formation)};
    Changed();
    auto reply = co_await Write("squad_set", request);
    // Awaited before `unsaved` is cleared, so that the screens change straight to the lineup just
    // read and don't show the outdated one in between.
    if (reply.outcome.code == SquadChanged) co_await ReadAgain();
    if (thisRequest == squadRequests) unsaved.reset();
    if (!reply) {
        // If `unsaved` was cleared, `Squad()` and `Formation()` have gone back to the last known
        // lineup, so the screens must be told.
        Changed();
        co_return reply.outcome;
    }
    // What the server has saved takes precedence; parts missing from its answer are taken from the
    // request.
    if (reply->squad && !reply->squad->empty()) cards = std::move(*reply->squad);
    if (!reply->formation.empty()) formation = reply->formation;
    Edit([&](PlayerCollection& mine) {
        mine.squad = Normalized(cards);
        mine.formation = StandardLabel(formation);
    });
    co_return reply.outcome;
}

Task<Outcome> CollectionService::Use(std::string id, int quantity, std::string card) {
    if (quantity < 1 || Current().QuantityOf(id) < quantity) co_return Outcome::Refusal("not_owned");
    // The member lets `Using()` report the running call, and the local copy keeps this call's own
    // result even if the member is replaced later.
    const auto mine = use = Spend({.id = id, .qty = quantity, .target = card});
    Changed();
    co_await mine.Ended();
    // Raised again because `Using()` has changed with the end of the call.
    Changed();
    co_return mine.Result();
}

Task<Outcome> CollectionService::Spend(UseRequest request) {
    const int before = Writes();
    const auto spending = Spending();
    auto reply = co_await spending.Ask<CollectionReply>(request);
    if (!reply || Writes() != before) {  // after other changes, only the server knows whether it was spent
        // The record is forgotten only after a successful read. Until then, it's needed to keep a
        // repeated use from spending twice.
        if (co_await ReadAgain()) spending.Forget();
        co_return reply.outcome;
    }
    // Applies the answer without another read: with 5 items and a quantity of 2, 3 remain, and a
    // target at 40 XP that gained 10 gets 50. An answer without a target changes only the
    // quantity.
    Edit([&](PlayerCollection& mine) {
        mine.SetQuantity(request.id, mine.QuantityOf(request.id) - request.qty);
        if (!reply->target.empty()) mine.SetXp(reply->target, mine.XpOf(reply->target) + reply->gained_xp);
    });
    co_return reply.outcome;
}

void CollectionService::AddReceived(const std::vector<std::string>& ids) {
    Edit([&](PlayerCollection& mine) {
        // The true quantity isn't known yet, so a missing item is shown as 1 while a stack of 3
        // stays at 3. The read below brings the real numbers.
        for (const std::string& id : ids) mine.SetQuantity(id, std::max(1, mine.QuantityOf(id)));
    });
    ReadAgain();
}

void CollectionService::BeginWithStarters() {
    if (Loaded() || !Current().squad.empty()) return;
    Edit([](PlayerCollection& mine) { mine = PlayerCollection::Starters(); });
    // Stored explicitly, since the handler of `Changed` stores nothing before the first read.
    Store();
}

void CollectionService::Store() const {
    PlayerCollection others = Current();
    // Taking the squad and the formation out of the copy keeps them from being stored twice. Both
    // must be removed before `ToJson` below.
    const std::string squad = Join(std::exchange(others.squad, {}), ",");
    const std::string formation = std::exchange(others.formation, "");
    const std::pair<const char*, std::string> known[] = {{OwnerKey, The<BackendSession>().UserId()},
                                                         {SquadKey, squad},
                                                         {FormationKey, formation},
                                                         {ItemsKey, ToJson(others)}};
    // `Changed` is also raised when nothing here differs, for example at the start of a use; this
    // avoids writing to the disk each time.
    if (std::ranges::all_of(known, [](auto& entry) { return Preferences::Text(entry.first) == entry.second; })) return;
    for (const auto& [key, text] : known) Preferences::Set(key, text);
    Preferences::Flush();
}

void CollectionService::LoadStored() {
    const std::string squad = Preferences::Text(SquadKey);
    Edit([&](PlayerCollection& mine) {
        // Missing or unreadable items give an empty collection. The squad and the formation have
        // their own keys and are filled in afterwards.
        mine = FromJson<PlayerCollection>(Preferences::Text(ItemsKey)).value_or(PlayerCollection());
        if (!squad.empty()) mine.squad = Normalized(Split(squad, ','));
        mine.formation = StandardLabel(Preferences::Text(FormationKey));
    });
}

/// Also called when the startup signs in: then the stored collection is still this player's.
void CollectionService::OnAccountChanged() {
    // Makes requests still under way outdated, so that their end can't clear a lineup chosen on
    // the next account.
    ++squadRequests;
    unsaved.reset();
    const std::string& user = The<BackendSession>().UserId();
    // Another player's data must be removed before `LoadStored`, which doesn't check the owner
    // itself. Signing out removes it too.
    if (user.empty() || Preferences::Text(OwnerKey) != user) {
        for (const char* key : {OwnerKey, SquadKey, FormationKey, ItemsKey}) Preferences::Remove(key);
        Preferences::Flush();
    }
    LoadStored();
}

}  // namespace Vorlane
