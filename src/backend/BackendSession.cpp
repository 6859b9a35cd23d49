#include "backend/BackendSession.h"

#include "backend/ServerCalls.h"
#include "base/Json.h"
#include "base/Log.h"
#include "engine/World.h"

namespace Vorlane {
namespace {

struct DeviceSignIn {
    std::string id;
    bool create = true;
    VORLANE_RECORD(id, create)
};
struct RefreshRequest {
    std::string refresh;
    VORLANE_RECORD(refresh)
};
struct SessionReply {
    std::string access, refresh;
    VORLANE_RECORD(access, refresh)
};

std::optional<SessionTokens> ReadSession(const ServerAnswer& answer) {
    if (answer.status != 200) return {};
    auto reply = FromJson<SessionReply>(answer.body);
    return reply ? SessionTokens::Read(std::move(reply->access), std::move(reply->refresh)) : std::nullopt;
}

}  // namespace

Task<bool> BackendSession::SignInWithDevice(std::string credential) {
    return Enter({.procedure = "sign_in_device", .body = ToJson(DeviceSignIn{.id = std::move(credential)})});
}

Task<bool> BackendSession::Enter(ServerCall call) {
    struct UnderWay {
        int& count;
        explicit UnderWay(int& count) : count(count) { ++count; }
        ~UnderWay() { --count; }
    } underWay(signingIn);
    const int mine = ++attempt;
    const ServerAnswer answer = co_await The<ServerCalls>().Ask(std::move(call));
    if (mine != attempt) co_return false;  // a later sign-in, or a sign-out, is in charge
    auto session = ReadSession(answer);
    if (!session) {
        LogWarning("[BackendSession] Sign-in failed: " + std::to_string(answer.status));
        co_return false;
    }
    Adopt(std::move(*session));
    co_return true;
}

void BackendSession::Adopt(SessionTokens newTokens) {
    const bool nobodyBefore = !SignedIn(), other = newTokens.userId != tokens.userId;
    if (other && !nobodyBefore) ++departures;
    tokens = std::move(newTokens);
    if (other) AccountForgotten(nobodyBefore);
}

void BackendSession::SignOut() {
    ++attempt;
    ++departures;
    tokens = {};
    AccountForgotten(false);
}

Task<> BackendSession::Settled() {
    if (signingIn > 0) co_await Until([this] { return signingIn == 0; });
}

Task<bool> BackendSession::Renew(std::string usedToken) {
    if (tokens.access != usedToken) co_return SignedIn();  // another call was faster
    if (!refreshing.Valid() || refreshing.Done()) refreshing = Refresh();
    co_return co_await refreshing;
}

Task<bool> BackendSession::Refresh() {
    const int before = departures;
    const ServerAnswer answer = co_await The<ServerCalls>().Ask(
        {.procedure = "refresh", .body = ToJson(RefreshRequest{.refresh = tokens.refresh})});
    auto session = ReadSession(answer);
    if (before != departures || !session || session->userId != tokens.userId) co_return false;
    tokens = std::move(*session);
    co_return true;
}

}  // namespace Vorlane
