/*
 * Carries out test commands on a running server. Call picks the action by the hook's name, and
 * With turns the JSON body into the record which that action needs. Some actions change the server
 * at once, those on stored data inside server.Do. Others leave something here for later: failures,
 * delays, a campaign trial, opponents or a shift of the clock, which the remaining methods hand
 * out or apply. The mutex guards the lists and the trial, and is not held while opponents make
 * their moves.
 */
#include "server/TestHooks.h"

#include <algorithm>

#include "cards/Catalogue.h"
#include "server/Accounts.h"
#include "server/Ads.h"
#include "server/Collections.h"
#include "server/Inbox.h"
#include "server/Ratings.h"
#include "server/ScriptedOpponent.h"
#include "server/Server.h"
#include "server/Wallets.h"

namespace Vorlane {

// What the "grant" hook gives to one user. Without a rating, the user's present one stays.
struct TestHooks::Grant {
    std::string user;
    int pieces = 0, billets = 0, jetons = 0;
    std::vector<ItemCount> items;
    std::optional<int> rating;

    VORLANE_RECORD(user, pieces, billets, jetons, items, rating)
};

namespace {

struct UserCall {
    std::string user;

    VORLANE_RECORD(user)
};
struct SecondsCall {
    double seconds = 0;

    VORLANE_RECORD(seconds)
};
// Both may be given: `advance` is added first, then `set` decides the final time.
struct ClockCall {
    std::optional<double> advance, set;

    VORLANE_RECORD(advance, set)
};
struct SeedCall {
    uint64_t value = 0;

    VORLANE_RECORD(value)
};
struct RewardCall {
    std::string user;
    Reward reward;

    VORLANE_RECORD(user, reward)
};
struct TicketCall {
    std::string ticket;

    VORLANE_RECORD(ticket)
};
struct Outbox {
    std::vector<Mail> mails;

    VORLANE_RECORD(mails)
};

/// Parses the body and passes it to `act`; answers 400 when it can't be read.
template <class Request, class Act>
ServerAnswer With(const std::string& body, Act act) {
    // An empty body is read as an empty object, so a hook can be called without one.
    const auto request = FromJson<Request>(body.empty() ? "{}" : body);
    if (!request) return {400, ToJson(ServerError{"bad_request"})};
    // An action that returns nothing is answered with 200 and an empty object; otherwise its own
    // answer is passed on. The choice must be made at compile time, since a void result can't be
    // returned as a ServerAnswer.
    if constexpr (std::is_void_v<decltype(act(*request))>) {
        act(*request);
        return {200, "{}"};
    } else {
        return act(*request);
    }
}

}  // namespace

TestHooks::TestHooks(Server& server) : server(server) {}
TestHooks::~TestHooks() = default;

ServerAnswer TestHooks::Call(const std::string& hook, const std::string& body) {
    if (hook == "fail") return With<Failure>(body, [&](auto& failure) { Fail(failure); });
    if (hook == "delay")
        return With<Delay>(body, [&](auto& delay) {
            std::lock_guard lock(mutex);
            // A later call for the same procedure replaces its delay. An empty procedure name sets
            // the default that DelayOf falls back on.
            delays[delay.procedure] = delay.seconds;
        });
    // Replaces an earlier end instead of adding to it, so 0 seconds ends the outage at once.
    if (hook == "down")
        return With<SecondsCall>(body, [&](auto& call) { downUntil = server.SteadyClock() + call.seconds; });
    if (hook == "seed") return With<SeedCall>(body, [&](auto& call) { server.Random().Seed(call.value); });
    if (hook == "grant") return With<Grant>(body, [&](auto& grant) { return Give(grant); });
    if (hook == "reward")
        return With<RewardCall>(
            body, [&](auto& call) { server.Do([&](Work& work) { Inbox::Send(work, call.user, call.reward); }); });
    if (hook == "drop_live")
        return With<UserCall>(body, [&](auto& call) { server.Live().CloseAccount(call.user, "dropped"); });
    if (hook == "delete")
        return With<UserCall>(body,
                              [&](auto& call) { server.Do([&](Work& work) { DeleteAccount(work, call.user); }); });
    if (hook == "lose")  // as after restoring a backup that is too old
        return With<UserCall>(body, [&](auto& call) {
            server.Do([&](Work& work) { work.store.Run("DELETE FROM accounts WHERE id = ?", call.user); });
        });
    if (hook == "reset")
        return With<UserCall>(body,
                              [&](auto& call) { server.Do([&](Work& work) { SignOutPhones(work, call.user); }); });
    if (hook == "clock")
        return With<ClockCall>(body, [&](auto& call) {
            clockShift = clockShift + call.advance.value_or(0);
            // Adds only the difference to the shift: if the clock shows 940 and `set` is 1000, the
            // shift grows by 60.
            if (call.set) clockShift = clockShift + (*call.set - server.Clock());
        });
    if (hook == "outbox") {
        std::lock_guard lock(mutex);
        // Reading doesn't empty the outbox, so later calls see the same mails again.
        return {200, ToJson(Outbox{outbox})};
    }
    if (hook == "verify_ad") return With<TicketCall>(body, [&](auto& call) { return VerifyTicket(call.ticket); });
    if (hook == "play") return AddOpponent(body);
    if (hook == "adventure")
        return With<CampaignTrial>(body, [&](auto& trial) {
            std::lock_guard lock(mutex);
            // Replaces a trial that hasn't been taken yet.
            campaign = trial;
        });
    if (hook == "settings") return ChangeSettings(body);
    return {400, ToJson(ServerError{"unknown_hook"})};
}

void TestHooks::Fail(Failure failure) {
    std::lock_guard lock(mutex);
    // Several failures for one procedure queue up, and TakeFailure uses them in the order in which
    // they were added.
    failures.push_back(std::move(failure));
}

void TestHooks::AddToOutbox(const Mail& mail) {
    std::lock_guard lock(mutex);
    outbox.push_back(mail);
}

// The code in the latest mail, whoever it was for; empty before the first mail.
std::string TestHooks::LastCode() const {
    std::lock_guard lock(mutex);
    return outbox.empty() ? "" : outbox.back().code;
}

// Stands in for a real token check: "google:42" belongs to the identity "42", and a token without
// the prefix to nobody.
std::optional<GoogleIdentity> TestHooks::OwnerOfGoogleToken(const std::string& token) {
    constexpr std::string_view prefix = "google:";
    if (!token.starts_with(prefix)) return {};
    return GoogleIdentity{token.substr(prefix.size()), "https://lh3.googleusercontent.com/a=s96-c"};
}

std::optional<CampaignTrial> TestHooks::TakeCampaign() {
    std::lock_guard lock(mutex);
    // Taking the trial also clears it, so each one is handed out once.
    return std::exchange(campaign, std::nullopt);
}

ServerAnswer TestHooks::AddOpponent(const std::string& body) {
    return With<ScriptedOpponent::Call>(body, [&](auto& call) {
        // Made before locking, so that its constructor, which gets the server, doesn't run while
        // the mutex is held.
        auto opponent = std::make_shared<ScriptedOpponent>(server, call);
        std::lock_guard lock(mutex);
        opponents.push_back(std::move(opponent));
    });
}

void TestHooks::Tick() {
    std::unique_lock lock(mutex);
    // An opponent that finishes during this call's ticks is removed at the start of the next one.
    std::erase_if(opponents, [](auto& opponent) { return opponent->Done(); });
    const auto all = opponents;  // a copy: their calls to the server use these hooks
    // From here on, hooks may take the lock. The copied pointers keep each opponent alive even if
    // the list changes meanwhile.
    lock.unlock();
    for (auto& opponent : all) opponent->Tick(server.SteadyClock());
}

bool TestHooks::IsDown() const {
    return server.SteadyClock() < downUntil;
}

double TestHooks::DelayOf(const std::string& procedure) const {
    std::lock_guard lock(mutex);
    auto found = delays.find(procedure);
    // A procedure with a delay of its own, even 0, doesn't use the default.
    if (found == delays.end()) found = delays.find("");
    return found == delays.end() ? 0 : found->second;
}

std::string TestHooks::TakeFailure(const std::string& procedure) {
    // During an outage the planned failures aren't used up; they are still due afterwards.
    if (IsDown()) return "request_lost";
    std::lock_guard lock(mutex);
    // Unlike delays, failures have no default: the name must match exactly.
    const auto due = std::ranges::find(failures, procedure, &Failure::procedure);
    if (due == failures.end()) return {};
    // Copied first, because erasing the entry below would leave `due` invalid.
    const std::string how = due->how;
    // With `times` at 2, two calls fail and the second removes the entry. At 0 or below, one call
    // still fails.
    if (--due->times <= 0) failures.erase(due);
    return how;
}

ServerAnswer TestHooks::ChangeSettings(const std::string& settings) {
    try {
        server.ChangeSettings(settings);
        return {200, "{}"};
    } catch (const SettingsError& e) {
        return {400, ToJson(ServerError{e.what()})};
    }
}

ServerAnswer TestHooks::VerifyTicket(const std::string& ticket) {
    bool verified = false;
    server.Do([&](Work& work) { verified = VerifyAd(work, ticket); });
    return verified ? ServerAnswer{200, "{}"} : ServerAnswer{404, ToJson(ServerError{"unknown"})};
}

ServerAnswer TestHooks::Give(const Grant& grant) {
    bool known = true;
    server.Do([&](Work& work) {
        // Everything is checked before anything is given: an unknown user or a single unknown item
        // means that nothing changes. A grant without items passes this test.
        known = IsAccount(work, grant.user) && std::ranges::all_of(grant.items, [](const ItemCount& item) {
                    return CollectionCatalog::Find(item.id) != nullptr;
                });
        if (!known) return;
        Wallets::Earn(work, grant.user, {grant.pieces, grant.billets, grant.jetons}, "grant", "");
        for (const ItemCount& item : grant.items) Collections::Give(work, grant.user, item, "grant", "");
        if (grant.rating) {
            // Starts from the present record, so only the rating changes and the rest of it is
            // kept.
            RankedRecord record = Ratings::Of(work, grant.user);
            record.rating = *grant.rating;
            Ratings::Set(work, grant.user, record);
        }
    });
    if (!known) return {404, ToJson(ServerError{"unknown"})};
    return {200, "{}"};
}

}  // namespace Vorlane
