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
template <class Question, class Act>
ServerAnswer With(const std::string& body, Act act) {
    const auto question = FromJson<Question>(body.empty() ? "{}" : body);
    if (!question) return {400, ToJson(ServerError{"bad_request"})};
    if constexpr (std::is_void_v<decltype(act(*question))>) {
        act(*question);
        return {200, "{}"};
    } else {
        return act(*question);
    }
}

}  // namespace

TestHooks::TestHooks(Server& server) : server(server) {}
TestHooks::~TestHooks() = default;

ServerAnswer TestHooks::Hook(const std::string& name, const std::string& body) {
    if (name == "fail") return With<Failure>(body, [&](auto& failure) { Fail(failure); });
    if (name == "delay") return With<Delay>(body, [&](auto& delay) { Slow(delay); });
    if (name == "down") return With<SecondsCall>(body, [&](auto& call) { Down(call.seconds); });
    if (name == "seed") return With<SeedCall>(body, [&](auto& call) { server.Chances().Seed(call.value); });
    if (name == "grant") return With<Grant>(body, [&](auto& grant) { return Give(grant); });
    if (name == "reward")
        return With<RewardCall>(
            body, [&](auto& call) { server.Do([&](Work& work) { Inbox::Send(work, call.user, call.reward); }); });
    if (name == "drop_live")
        return With<UserCall>(body, [&](auto& call) { server.Live().CloseAccount(call.user, "dropped"); });
    if (name == "delete")
        return With<UserCall>(body,
                              [&](auto& call) { server.Do([&](Work& work) { DeleteAccount(work, call.user); }); });
    if (name == "reset")
        return With<UserCall>(body,
                              [&](auto& call) { server.Do([&](Work& work) { SignOutPhones(work, call.user); }); });
    if (name == "clock")
        return With<ClockCall>(body, [&](auto& call) {
            Advance(call.advance.value_or(0));
            if (call.set) Advance(*call.set - server.Clock());
        });
    if (name == "outbox") {
        std::lock_guard lock(gate);
        return {200, ToJson(Outbox{outbox})};
    }
    if (name == "verify_ad") return With<TicketCall>(body, [&](auto& call) { return Verify(call.ticket); });
    if (name == "play") return Play(body);
    if (name == "adventure")
        return With<CampaignTrial>(body, [&](auto& trial) {
            std::lock_guard lock(gate);
            campaign = trial;
        });
    if (name == "settings") return Change(body);
    return {400, ToJson(ServerError{"unknown_hook"})};
}

void TestHooks::Fail(Failure failure) {
    std::lock_guard lock(gate);
    failures.push_back(std::move(failure));
}
void TestHooks::Slow(Delay delay) {
    std::lock_guard lock(gate);
    delays[delay.procedure] = delay.seconds;
}
void TestHooks::Down(double seconds) {
    downUntil = server.SteadyClock() + seconds;
}
void TestHooks::Advance(double seconds) {
    clockShift = clockShift + seconds;
}
void TestHooks::Keep(const Mail& mail) {
    std::lock_guard lock(gate);
    outbox.push_back(mail);
}

std::optional<CampaignTrial> TestHooks::TakeCampaign() {
    std::lock_guard lock(gate);
    return std::exchange(campaign, std::nullopt);
}

ServerAnswer TestHooks::Play(const std::string& body) {
    return With<ScriptedOpponent::Call>(body, [&](auto& call) {
        auto player = std::make_shared<ScriptedOpponent>(server, call);
        std::lock_guard lock(gate);
        players.push_back(std::move(player));
    });
}

void TestHooks::Beat() {
    std::unique_lock lock(gate);
    std::erase_if(players, [](auto& player) { return player->Done(); });
    const auto all = players;
    lock.unlock();
    for (auto& player : all) player->Beat(server.SteadyClock());
}

bool TestHooks::IsDown() const {
    return server.SteadyClock() < downUntil;
}

double TestHooks::DelayOf(const std::string& procedure) const {
    std::lock_guard lock(gate);
    auto found = delays.find(procedure);
    if (found == delays.end()) found = delays.find("");
    return found == delays.end() ? 0 : found->second;
}

std::string TestHooks::Take(const std::string& procedure) {
    if (IsDown()) return "request_lost";
    std::lock_guard lock(gate);
    const auto due = std::ranges::find(failures, procedure, &Failure::procedure);
    if (due == failures.end()) return {};
    const std::string how = due->how;
    if (--due->times <= 0) failures.erase(due);
    return how;
}

ServerAnswer TestHooks::Change(const std::string& settings) {
    try {
        server.ChangeSettings(settings);
        return {200, "{}"};
    } catch (const SettingsError& e) {
        return {400, ToJson(ServerError{e.what()})};
    }
}

ServerAnswer TestHooks::Verify(const std::string& ticket) {
    bool verified = false;
    server.Do([&](Work& work) { verified = VerifyAd(work, ticket); });
    return verified ? ServerAnswer{200, "{}"} : ServerAnswer{404, ToJson(ServerError{"unknown"})};
}

ServerAnswer TestHooks::Give(const Grant& grant) {
    bool known = true;
    server.Do([&](Work& work) {
        known = IsAccount(work, grant.user) && std::ranges::all_of(grant.items, [](const ItemCount& item) {
                    return CollectionCatalog::Find(item.id) != nullptr;
                });
        if (!known) return;
        Wallets::Earn(work, grant.user, {grant.pieces, grant.billets, grant.jetons}, "grant", "");
        for (const ItemCount& item : grant.items) Collections::Give(work, grant.user, item, "grant", "");
        if (grant.rating) {
            RankedRecord record = Ratings::Of(work, grant.user);
            record.rating = *grant.rating;
            Ratings::Set(work, grant.user, record);
        }
    });
    if (!known) return {404, ToJson(ServerError{"unknown"})};
    return {200, "{}"};
}

}  // namespace Vorlane
