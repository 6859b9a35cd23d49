// The saved profile: stored as sent, and returned only to its owner. The server reads little of it.

#include "protocol/Storage.h"
#include "server/CountedMatches.h"
#include "server/Procedures.h"
#include "server/Topics.h"

namespace Vorlane {
namespace {

constexpr size_t MostObjects = 2;
constexpr size_t MostBytes = 16 << 10;  // twice the largest profile of the game; accounts are easy to create in masses

struct ReadFields {
    int idEquipe = 0;
    bool finishedLocalMatch = false;

    VORLANE_RECORD(idEquipe, finishedLocalMatch)
};

ObjectList ReadObjects(Caller& caller, const ObjectKeys& call) {
    if (call.objects.size() > MostObjects) throw Refusal{"bad_request"};
    ObjectList list;
    for (const ObjectKey& wanted : call.objects) {
        // Only the caller's own rows are searched. An object that doesn't exist is left out
        // instead of refused, so the answer can be shorter than the request. The phone needs the
        // returned version for its next write.
        auto row = caller.store.Row<std::string, std::string>(
            "SELECT value, version FROM objects WHERE account = ? AND collection = ? AND key = ?", caller.account,
            wanted.collection, wanted.key);
        if (row) list.objects.push_back({wanted.collection, wanted.key, std::get<0>(*row), std::get<1>(*row)});
    }
    return list;
}

/// Refuses to replace an object that another phone has written meanwhile.
std::string WriteObject(Caller& caller, const StoredObject& object) {
    // Reading accepts any collection and key, but this is the only object a phone can write.
    if (object.collection != "save_data" || object.key != "SaveData") throw Refusal{"forbidden"};
    if (object.value.size() > MostBytes) throw Refusal{"too_large", 413};
    // Parsed before anything is stored, so an unreadable profile leaves the old one in place.
    const auto profile = FromJson<ReadFields>(object.value);
    if (!profile) throw Refusal{"unreadable"};

    const auto known =
        caller.store.Value<std::string>("SELECT version FROM objects WHERE account = ? AND collection = ? AND key = ?",
                                        caller.account, object.collection, object.key);
    // A first write has to send "*", since there is no version yet. If two phones have both read
    // version a and one writes, the stored version becomes b; the other still sends a and gets 409
    // instead of overwriting the newer profile.
    if (known.value_or("*") != object.version) throw Refusal{"version", 409};
    const std::string version = caller.random.Hex(32);
    caller.store.Run("INSERT OR REPLACE INTO objects VALUES (?, ?, ?, ?, ?)", caller.account, object.collection,
                     object.key, object.value, version);
    // Copies the team out of the profile, so other code can find it in the account without parsing
    // the saved text.
    caller.store.Run("UPDATE accounts SET team_id = ? WHERE id = ?", profile->idEquipe, caller.account);
    if (profile->finishedLocalMatch) CountedMatches::AddFinished(caller, caller.account, false);
    return version;
}

WrittenObjects WriteObjects(Caller& caller, const ObjectList& call) {
    if (call.objects.size() > MostObjects) throw Refusal{"bad_request"};
    WrittenObjects written;
    // Objects are written in the order sent, and the first refusal ends the whole call, so the
    // phone gets versions only if every write succeeded.
    for (const StoredObject& object : call.objects)
        written.objects.push_back({object.collection, object.key, WriteObject(caller, object)});
    return written;
}

}  // namespace

void AddSaves(Procedures& procedures) {
    procedures.Add("storage_read", &ReadObjects);
    procedures.Add("storage_write", &WriteObjects);
}

}  // namespace Vorlane
