#include "backend/GameSave.h"

#include "backend/Backend.h"
#include "backend/BackendSession.h"
#include "base/Log.h"
#include "engine/Resources.h"
#include "engine/World.h"
#include "protocol/Storage.h"

namespace Vorlane {
namespace {

const ObjectKey CloudPlace{"save_data", "SaveData"};
constexpr int MostAttempts = 3;  // another phone may write at the same time

}  // namespace

GameSave::GameSave() : PlayerSave(Resources::DataFolder()) {
    Load();
    The<BackendSession>().AccountForgotten.Add(this, &GameSave::FollowAccount);
}

void GameSave::FollowAccount() {
    const auto& session = The<BackendSession>();
    if (session.IsLoggedIn())
        TakeAccount(session.UserId());
    else
        ForgetAccount();
    Changed();
}

Task<Outcome> GameSave::Sync() {
    if (waiting.Valid()) return waiting;
    begun = false;
    auto exchange = SyncInTurn();
    if (!begun) waiting = exchange;
    return exchange;
}

Task<Outcome> GameSave::SyncInTurn() {
    const auto turn = co_await turns.Enter();
    begun = true;
    waiting = {};
    for (int attempt = 1;; ++attempt) {
        const Outcome outcome = co_await Exchange();
        if (outcome.code != "version") co_return outcome;
        if (attempt < MostAttempts) continue;
        LogWarning(
            "[CloudSave] Le cloud change pendant la sauvegarde. Trois tentatives ont échoué ; la sauvegarde "
            "locale est conservée.");
        co_return outcome;
    }
}

Task<Outcome> GameSave::Exchange() {
    if (!Data().Owns(The<BackendSession>().UserId())) co_return Outcome{Outcome::Stale};
    const auto found = co_await Backend::Call<ObjectList>("storage_read", ObjectKeys{{CloudPlace}});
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
    const bool cloudLacksSome = Absorb(cloud);
    Changed();
    if (!cloudLacksSome) co_return Outcome();

    const CloudProfile sending = Prepare();
    const auto written = co_await Backend::Call<WrittenObjects>(
        "storage_write", ObjectList{{{CloudPlace.collection, CloudPlace.key, ToJson(sending), version}}});
    if (written) Confirm(sending);
    co_return written.outcome;
}

}  // namespace Vorlane
