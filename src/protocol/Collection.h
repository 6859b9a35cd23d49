#pragma once
// What a player owns: items, cards with their experience, the squad and the looks.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Json.h"
#include "protocol/Rewards.h"

namespace Vorlane {

struct CardXp {
    std::string id;
    int xp = 0;

    VORLANE_RECORD(id, xp)
};

/// Values stand in the order power, glide, stability, control, strike, here and below.
struct CardTalents {
    std::string id;
    std::vector<int> iv;  // 0 to 15
    int t = 0;            // temperament, 0 to 8

    VORLANE_RECORD(id, iv, t)
};

struct CardTraining {
    std::string id;
    std::vector<int> ev;  // 0 to 100

    VORLANE_RECORD(id, ev)
};

/// Item ids; empty means the default look.
struct EquippedSet {
    std::string stadium, mascot, goal, ball, pion;

    /// By the kind's word, "stadium" to "pion"; null for any other.
    std::string* Find(std::string_view kind) {
        if (kind == "stadium") return &stadium;
        if (kind == "mascot") return &mascot;
        if (kind == "goal") return &goal;
        if (kind == "ball") return &ball;
        if (kind == "pion") return &pion;
        return nullptr;
    }
    const std::string* Find(std::string_view kind) const { return const_cast<EquippedSet*>(this)->Find(kind); }

    VORLANE_RECORD(stadium, mascot, goal, ball, pion)
    bool operator==(const EquippedSet&) const = default;
};

/// "equip_set": an empty id is the default look.
struct EquipRequest {
    std::string kind;
    std::string id;

    VORLANE_RECORD(kind, id)
};

/// "squad_set". With what the player saw before the change, the server keeps the part that the player hasn't changed as
/// another phone may have saved it, and refuses with SquadChanged when both have changed the cards.
struct SquadRequest {
    std::vector<std::string> cards;
    std::string formation;
    std::vector<std::string> old_cards;
    std::string old_formation;

    VORLANE_RECORD(cards, formation, old_cards, old_formation)
};
inline constexpr const char* SquadChanged = "squad_changed";

/// "collection_use": spends `qty` of an item on a card.
struct UseRequest {
    std::string id;
    int qty = 1;
    std::string target;
    std::string request_id;

    VORLANE_RECORD(id, qty, target, request_id)
    bool operator==(const UseRequest&) const = default;
};

/// The answer of "collection_read" and of the three calls above, each with its own fields.
struct CollectionReply {
    bool ok = false;
    std::optional<std::vector<ItemCount>> items;
    std::optional<std::vector<std::string>> squad;
    std::string formation;
    std::optional<std::vector<CardXp>> xp;
    std::optional<std::vector<CardTalents>> talents;
    std::optional<std::vector<CardTraining>> training;
    std::optional<EquippedSet> equipped;
    std::string target;
    int gained_xp = 0;
    std::string error;

    VORLANE_RECORD(ok, items, squad, formation, xp, talents, training, equipped, target, gained_xp, error)
};

}  // namespace Vorlane
