#include "backend/Backend.h"

#include "backend/BackendSession.h"
#include "backend/LiveChannel.h"
#include "backend/ServerLink.h"
#include "base/Hash.h"
#include "base/Log.h"
#include "engine/World.h"

namespace Vorlane {

void Backend::Use(std::shared_ptr<ServerTransport> transport) {
    The<ServerCalls>().Use(std::move(transport));
    The<LiveChannel>().Reopen();
}

Task<Backend::Heard> Backend::Ask(std::string procedure, std::string body, Patience patience) {
    auto& session = The<BackendSession>();
    const int departures = session.Departures();
    co_await session.Settled();
    if (patience.insists) {
        co_await The<ServerLink>().AskAgain();
        co_await session.Settled();  // a game that started offline signs in once the server is found
    }
    if (session.Ageing()) co_await session.Renew(session.AccessToken());
    if (session.Departures() != departures) co_return Heard{{Outcome::Stale}};
    if (!session.IsLoggedIn() || !The<ServerLink>().Available()) co_return Heard{{Outcome::Offline}};

    ServerCall call{
        .procedure = procedure, .body = std::move(body), .token = session.AccessToken(), .callId = NewGuid()};
    auto answer = co_await The<ServerCalls>().Ask(call, patience);
    if (answer.status == 401 && session.Departures() == departures) {
        const bool renewed = co_await session.Renew(call.token);
        if (session.Departures() != departures) co_return Heard{{Outcome::Stale}};
        if (!renewed) co_return Heard{{Outcome::Offline}};
        call.token = session.AccessToken();
        answer = co_await The<ServerCalls>().Ask(call, patience);
    }
    if (session.Departures() != departures) co_return Heard{{Outcome::Stale}};
    co_return Judge(procedure, std::move(answer), patience);
}

Backend::Heard Backend::Judge(const std::string& procedure, ServerAnswer answer, const Patience& patience) {
    if (answer.status == ServerAnswer::DiskFull) return {Outcome::FullDisk()};
    if (ServerCalls::Unreachable(answer)) {
        if (!patience.silent) The<ServerLink>().Lost(procedure, answer.status);
        return {{Outcome::Offline}};
    }
    const auto document = JsonDocument::Parse(answer.body);
    const JsonView fields = document ? document->Root() : JsonView();
    const bool refused = answer.status >= 400 || fields["ok"].Bool() == false;
    if (!refused) return fields.IsObject() ? Heard{{}, std::move(answer.body)} : Heard{Unreadable(procedure)};
    const std::string* code = fields["error"].Text();
    return {Outcome::Refusal(code ? *code : ""), fields.IsObject() ? std::move(answer.body) : ""};
}

Outcome Backend::Unreadable(const std::string& procedure) {
    LogWarning("[Backend] Réponse illisible : " + procedure);
    return {Outcome::Offline};
}

}  // namespace Vorlane
