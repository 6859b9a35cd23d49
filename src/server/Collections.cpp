/*
 * Keeps what an account owns: cards with experience, talents and training, other items, and a
 * loadout of squad, formation and equipped items. Reading, equipping and saving a squad start from
 * Collections::Of, which gives a new account its starters first; using an item reads just the rows
 * it needs. Collections::Give adds rewards and turns duplicate cards into experience or, at the
 * maximum, into tokens.
 */
#include "server/Collections.h"

#include <algorithm>

#include "cards/CardProgression.h"
#include "cards/SquadRules.h"
#include "match/Formation.h"
#include "protocol/Collection.h"
#include "server/PaidRequests.h"
#include "server/Procedures.h"
#include "server/Topics.h"
#include "server/Wallets.h"

namespace Vorlane {
namespace {

/// Each player's card gets random talents and a random temperament.
void AddCard(Work& work, const std::string& account, const std::string& card) {
    // Six numbers in one array: five talents from 0 to 15, then the temperament. ReadCards takes
    // them apart in the same order.
    std::vector<int> talents;
    for (int stat = 0; stat < 5; ++stat) talents.push_back(work.random.Below(16));
    talents.push_back(work.random.Below(Match::PionTemperaments));
    // OR IGNORE keeps a card that is already there, with its experience and talents.
    work.store.Run("INSERT OR IGNORE INTO cards VALUES (?, ?, 0, ?, '[0,0,0,0,0]')", account, card, ToJson(talents));
}

std::optional<int> XpOf(Work& work, const std::string& account, const std::string& card) {
    return work.store.Value<int>("SELECT xp FROM cards WHERE account = ? AND card = ?", account, card);
}

// Sets no upper bound itself: callers limit `xp` first, so that the card doesn't pass
// CardProgression::MaxXp.
void AddXp(Work& work, const std::string& account, const std::string& card, int xp) {
    work.store.Run("UPDATE cards SET xp = xp + ? WHERE account = ? AND card = ?", xp, account, card);
}

void GiveStarters(Work& work, const std::string& account) {
    // The loadout row marks that the starters were given, so later calls change nothing.
    if (work.store.Value<int>("SELECT 1 FROM loadouts WHERE account = ?", account)) return;
    const PlayerCollection starters = PlayerCollection::Starters();
    for (const std::string& card : starters.squad) AddCard(work, account, card);
    work.store.Run("INSERT INTO loadouts (account, squad, formation) VALUES (?, ?, ?)", account, ToJson(starters.squad),
                   starters.formation);
}

void ReadCards(Work& work, const std::string& account, PlayerCollection& owned) {
    for (auto& [card, xp, talentText, trainingText] : work.store.Rows<std::string, int, std::string, std::string>(
             "SELECT card, xp, talents, training FROM cards WHERE account = ?", account)) {
        // Text that can't be parsed becomes an empty list, which the resizing below fills with
        // zeros. So one bad row costs its talents or training but doesn't make the whole
        // collection unreadable.
        auto talents = FromJson<std::vector<int>>(talentText).value_or(std::vector<int>());
        auto training = FromJson<std::vector<int>>(trainingText).value_or(std::vector<int>());
        talents.resize(6);  // in case the row is damaged
        training.resize(5);
        const int temperament = talents.back();
        talents.pop_back();
        // Cards have a table of their own, but are listed among the items too, as one piece each.
        owned.items.push_back({card, 1});
        owned.xp.push_back({card, xp});
        owned.talents.push_back({card, std::move(talents), temperament});
        owned.training.push_back({card, std::move(training)});
    }
}

void ReadLoadout(Work& work, const std::string& account, PlayerCollection& owned) {
    const auto row =
        work.store.Row<std::string, std::string, std::string, std::string, std::string, std::string, std::string>(
            "SELECT squad, formation, stadium, mascot, goal, ball, pion FROM loadouts WHERE account = ?", account);
    // Dereferenced without a check: Collections::Of calls GiveStarters first, which makes sure
    // that the row exists.
    const auto& [squad, formation, stadium, mascot, goal, ball, pion] = *row;
    owned.squad = FromJson<std::vector<std::string>>(squad).value_or(std::vector<std::string>());
    owned.formation = formation;
    owned.equipped = {stadium, mascot, goal, ball, pion};
}

CollectionReply ReadCollection(Caller& caller, const Nothing&) {
    PlayerCollection owned = Collections::Of(caller, caller.account);
    return {.ok = true,
            .items = std::move(owned.items),
            .squad = std::move(owned.squad),
            .formation = owned.formation,
            .xp = std::move(owned.xp),
            .talents = std::move(owned.talents),
            .training = std::move(owned.training),
            .equipped = owned.equipped};
}

CollectionReply Equip(Caller& caller, const EquipRequest& request) {
    PlayerCollection owned = Collections::Of(caller, caller.account);
    // Points into `owned.equipped`, so the assignment below changes the set that is then written
    // back as a whole.
    std::string* equipped = owned.equipped.Find(request.kind);
    if (!equipped) throw Refusal{"invalid_kind"};
    // An empty id clears the place of this kind and needs no further check.
    if (!request.id.empty()) {
        const CollectionItem* item = CollectionCatalog::Find(request.id);
        if (!item || CollectionItem::SkinKind(item->space) != request.kind) throw Refusal{"invalid_kind"};
        if (!owned.Has(request.id)) throw Refusal{"not_owned"};
    }
    *equipped = request.id;
    const EquippedSet& all = owned.equipped;
    caller.store.Run("UPDATE loadouts SET stadium = ?, mascot = ?, goal = ?, ball = ?, pion = ? WHERE account = ?",
                     all.stadium, all.mascot, all.goal, all.ball, all.pion, caller.account);
    return {.ok = true, .equipped = all};
}

// Takes a copy of the cards, since it sorts them: equal cards then stand side by side, which is
// how duplicates are found.
bool IsSquadOf(const PlayerCollection& owned, std::vector<std::string> cards) {
    if (!SquadRules::IsComplete(cards)) return false;
    if (!std::ranges::all_of(cards, [&](const std::string& card) { return owned.Has(card); })) return false;
    std::ranges::sort(cards);
    return std::ranges::adjacent_find(cards) == cards.end();
}

/// The phone leaves out cards that its version of the game doesn't know.
bool StillHas(const std::vector<std::string>& squad, const std::vector<std::string>& seen) {
    // Checks that `seen` occurs in `squad` in the same order, with gaps allowed. For a squad A, B,
    // C, the list A, C passes, while C, A fails because no A follows the C.
    auto next = seen.begin();
    for (const std::string& card : squad)
        if (next != seen.end() && *next == card) ++next;
    return next == seen.end();
}

// Merges the phone's changes into what is saved now. A part that the phone sent back unchanged
// takes the saved value, so that changing only the formation doesn't undo a squad saved from
// elsewhere in the meantime, and the other way round.
void KeepWhatIsUnchanged(SquadRequest& request, const PlayerCollection& saved) {
    if (request.old_cards.empty()) return;  // the phone didn't know the squad, or has an older game
    if (request.formation == request.old_formation)
        request.formation = Match::Formation::StandardFromSaved(saved.formation).Label();
    // Changed cards are accepted if they equal the saved squad already, or if the squad that the
    // phone started from still matches the saved one. Otherwise the phone edited an outdated
    // squad.
    if (request.cards == request.old_cards)
        request.cards = saved.squad;
    else if (request.cards != saved.squad && !StillHas(saved.squad, request.old_cards))
        throw Refusal{SquadChanged};
}

CollectionReply SaveSquad(Caller& caller, const SquadRequest& sent) {
    const PlayerCollection owned = Collections::Of(caller, caller.account);
    SquadRequest request = sent;
    // Has to come before the checks, since they must judge what will be stored and not what was
    // sent.
    KeepWhatIsUnchanged(request, owned);
    if (!IsSquadOf(owned, request.cards)) throw Refusal{"invalid_squad"};
    const auto formation = Match::Formation::TryParse(request.formation);
    const std::string standard = Match::Formation::StandardFromSaved(request.formation).Label();
    // Only a formation whose label is already the standard one is accepted; another one is refused
    // instead of being replaced silently.
    if (!formation || formation->Label() != standard) throw Refusal{"invalid_formation"};
    const std::vector<std::string> squad = SquadRules::Arrange(request.cards);
    caller.store.Run("UPDATE loadouts SET squad = ?, formation = ? WHERE account = ?", ToJson(squad), standard,
                     caller.account);
    return {.ok = true, .squad = squad, .formation = standard};
}

struct Use {
    int items = 0, xp = 0;
};

/// Uses no more items than the card needs to reach the maximum.
Use LimitUse(int wanted, int xpOfOne, int xpNow) {
    // Division rounded up: with room for 250 and 100 per item, 5 wanted items become (250 + 99) /
    // 100 = 3, and the gain is 250 instead of 300. `xpOfOne` must be above 0, which UseItem checks
    // first.
    const int room = CardProgression::MaxXp - xpNow;
    const int items = std::min(wanted, (room + xpOfOne - 1) / xpOfOne);
    return {items, std::min(items * xpOfOne, room)};
}

CollectionReply UseItem(Caller& caller, const UseRequest& request) {
    const std::string parameters = request.id + " " + std::to_string(request.qty) + " " + request.target;
    const bool repeatable = !request.request_id.empty();
    // Looked up before all checks: the first call may have used up the items or filled the card,
    // and a repeated call would then be refused instead of getting its reply.
    if (repeatable)
        if (auto earlier = PaidRequests::Find<CollectionReply>(caller, "use", request.request_id, parameters))
            return *earlier;

    const CollectionItem* item = CollectionCatalog::Find(request.id);
    if (!item || item->GivenXp() <= 0 || request.qty < 1) throw Refusal{"bad_request"};
    const int owned =
        caller.store.Value<int>("SELECT qty FROM items WHERE account = ? AND item = ?", caller.account, request.id)
            .value_or(0);
    const auto xp = XpOf(caller, caller.account, request.target);
    // The account must own the whole quantity asked for, even if LimitUse then takes fewer.
    if (owned < request.qty || !xp) throw Refusal{"not_owned"};
    if (*xp >= CardProgression::MaxXp) throw Refusal{"maxed"};

    const Use use = LimitUse(request.qty, item->GivenXp(), *xp);
    // No row is left with a quantity of 0. `use.items` can't exceed `owned`, since it is at most
    // the requested quantity.
    if (use.items == owned)
        caller.store.Run("DELETE FROM items WHERE account = ? AND item = ?", caller.account, request.id);
    else
        caller.store.Run("UPDATE items SET qty = qty - ? WHERE account = ? AND item = ?", use.items, caller.account,
                         request.id);
    AddXp(caller, caller.account, request.target, use.xp);
    CollectionReply reply{.ok = true, .target = request.target, .gained_xp = use.xp};
    // Refusals are thrown before this, so only a successful use is remembered for its request id.
    if (repeatable) PaidRequests::Save(caller, "use", request.request_id, parameters, ToJson(reply));
    return reply;
}

// Handles one copy: a card not yet owned is added, a duplicate gives experience, and at the
// maximum it gives tokens by rarity.
Collections::Gain GiveCard(Work& work, const std::string& account, const PlayerCard& card, const std::string& why,
                           const std::string& ref) {
    const auto xp = XpOf(work, account, card.id);
    if (!xp) {
        AddCard(work, account, card.id);
        return {.isNew = true};
    }
    if (*xp >= CardProgression::MaxXp) {
        const int tokens = work.settings.draws.duplicate_tokens[size_t(card.rarity)];
        Wallets::Earn(work, account, {.jetons = tokens}, why, ref);
        return {.tokens = tokens};
    }
    // The last duplicate before the maximum is cut off: with 30 missing and 50 per duplicate, it
    // gives 30 and no tokens for the rest.
    const int gained = std::min(card.DuplicateXp(), CardProgression::MaxXp - *xp);
    AddXp(work, account, card.id, gained);
    return {.xp = gained};
}

}  // namespace

void AddCollection(Procedures& procedures) {
    procedures.Add("collection_read", &ReadCollection);
    procedures.Add("equip_set", &Equip);
    procedures.Add("squad_set", &SaveSquad);
    procedures.Add("collection_use", &UseItem);
}

// The starters must come first: the loadout row has to exist for ReadLoadout, and the new cards
// have to be in the table for ReadCards.
PlayerCollection Collections::Of(Work& work, const std::string& account) {
    GiveStarters(work, account);
    PlayerCollection owned;
    for (auto& [item, qty] :
         work.store.Rows<std::string, int>("SELECT item, qty FROM items WHERE account = ?", account))
        owned.items.push_back({item, qty});
    ReadCards(work, account, owned);
    ReadLoadout(work, account, owned);
    return owned;
}

Collections::Gain Collections::Give(Work& work, const std::string& account, const ItemCount& given,
                                    const std::string& why, const std::string& ref) {
    const CollectionItem* item = CollectionCatalog::Find(given.id);
    // An unknown id or a quantity below 1 gives nothing and returns an empty Gain, without an
    // error.
    if (!item || given.qty < 1) return {};
    Gain sum;
    if (const PlayerCard* card = CollectionCatalog::FindPlayer(given.id)) {
        // One copy at a time, since each changes what the next one meets. Of three copies of a new
        // card, the first adds it and the others count as duplicates.
        for (int copy = 0; copy < given.qty; ++copy) {
            const Gain gain = GiveCard(work, account, *card, why, ref);
            sum = {sum.isNew || gain.isNew, sum.xp + gain.xp, sum.tokens + gain.tokens};
        }
        return sum;
    }
    // An item that doesn't stack is stored once: a second insert changes no row, so `isNew` is
    // false. For one that stacks, each gift changes a row, so `isNew` is true even if some were
    // owned before.
    const char* sql = item->stacks ? "INSERT INTO items VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET qty = qty + ?3"
                                   : "INSERT OR IGNORE INTO items VALUES (?1, ?2, 1)";
    return {.isNew = work.store.Run(sql, account, given.id, given.qty) > 0};
}

}  // namespace Vorlane
