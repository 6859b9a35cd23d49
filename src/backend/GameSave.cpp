/*
 * Keeps the local save in step with the signed-in account and merges it with the copy on the
 * server. Account changes arrive as an event from BackendSession and switch or forget the save.
 * Sync queues a run of SyncOnce, which reads the cloud copy, merges it and writes back only if the
 * cloud lacks something. The version read goes along with the write, and a conflict starts the run
 * again.
 */
#include "backend/GameSave.h"

#include "backend/Backend.h"
#include "backend/BackendSession.h"
#include "base/Log.h"
#include "engine/Preferences.h"
#include "engine/Resources.h"
#include "engine/World.h"
#include "protocol/Storage.h"

namespace Vorlane {
namespace {

const ObjectKey CloudKey{"save_data", "SaveData"};
constexpr int MostAttempts = 3;  // another phone may write at the same time

}  // namespace

GameSave::GameSave() : PlayerSave(Resources::DataFolder()) {
    Load();
    The<BackendSession>().AccountChanged.Add(this, &GameSave::FollowAccount);
}

void GameSave::FollowAccount() {
    const auto& session = The<BackendSession>();
    // For a lost account neither branch runs, so the profile stays.
    if (session.IsLoggedIn())
        SwitchToAccount(session.UserId());
    else if (!session.AccountLost())
        ForgetAccount();
    Changed();
}

const std::string& GameSave::AccountId() const {
    const std::string& signedIn = The<BackendSession>().UserId();
    return signedIn.empty() ? Data().cloudUserId : signedIn;
}

void GameSave::DeleteAccount(const std::string& userId) {
    EraseAccount(userId);
    Preferences::RemoveAccount(userId);
    Preferences::Flush();
}

Task<Outcome> GameSave::Sync() {
    // A run still waiting for its turn hasn't read anything yet, so it covers this request too.
    // With one run active, two more calls share a single second run.
    if (nextSync.Valid()) return nextSync;
    turnCame = false;
    auto sync = SyncInTurn();
    // If the turn came at once, SyncInTurn has already cleared `nextSync`. Setting it now would
    // hand later callers a run that may miss their changes.
    if (!turnCame) nextSync = sync;
    return sync;
}

Task<Outcome> GameSave::SyncInTurn() {
    const auto turn = co_await turns.Enter();
    turnCame = true;
    nextSync = {};
    for (int attempt = 1;; ++attempt) {
        const Outcome outcome = co_await SyncOnce();
        // Only a version conflict is repeated, with a fresh read and merge, up to three attempts
        // in all.
        if (outcome.code != "version") co_return outcome;
        if (attempt < MostAttempts) continue;
        LogWarning(
            "[CloudSave] Le cloud change pendant la sauvegarde. Trois tentatives ont échoué ; la sauvegarde "
            "locale est conservée.");
        co_return outcome;
    }
}

Task<Outcome> GameSave::SyncOnce() {
    if (!Data().Owns(The<BackendSession>().UserId())) co_return Outcome{Outcome::Stale};
    const auto found = co_await Backend::Call<ObjectList>("storage_read", ObjectKeys{{CloudKey}});
    if (!found) co_return found.outcome;

    std::optional<CloudProfile> cloud;
    std::string version = "*";  // writes only if the server has no copy yet
    if (!found->objects.empty()) {
        cloud = FromJson<CloudProfile>(found->objects[0].value);
        version = found->objects[0].version;
        if (!cloud) {
            LogWarning("[CloudSave] Profil cloud illisible ; aucune donnée écrasée.");
            co_return Outcome::Refusal("unreadable");
        }
    }
    const bool cloudLacksSome = MergeCloud(cloud);
    Changed();
    if (!cloudLacksSome) co_return Outcome();

    const CloudProfile sending = PrepareUpload();
    const auto written = co_await Backend::Call<WrittenObjects>(
        "storage_write", ObjectList{{{CloudKey.collection, CloudKey.key, ToJson(sending), version}}});
    // Confirms exactly what was sent, as the local data may have changed during the write.
    if (written) ConfirmUpload(sending);
    co_return written.outcome;
}

}  // namespace Vorlane
