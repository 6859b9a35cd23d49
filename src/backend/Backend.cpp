/*
 * Takes a request through the steps a session needs: wait for the sign-in, renew an old token,
 * check the link, send, repeat once after a 401, and turn the answer into an Outcome. The account
 * may change during a wait, so the session's count of account changes is compared before sending
 * and before the reply is used. Answers are also reported to ServerLink, which is asked before a
 * call is sent.
 */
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

Task<Backend::RawReply> Backend::Send(std::string procedure, std::string body, RetryPolicy policy) {
    auto& session = The<BackendSession>();
    // Read before the first wait. A sign-in from nobody doesn't raise this count, so a call made
    // during the first sign-in still goes out, while a logout makes it Stale.
    const int accountChanges = session.AccountChanges();
    co_await session.WaitForSignIn();
    if (policy.checksServer) {
        co_await The<ServerLink>().CheckNow();
        co_await session.WaitForSignIn();  // a game that started offline signs in once the server is found
    }
    if (session.ExpiresSoon()) co_await session.Renew(session.AccessToken());
    if (session.AccountChanges() != accountChanges) co_return RawReply{{Outcome::Stale}};
    const auto& link = The<ServerLink>();
    const bool mayCall = policy.checksServer ? link.Available() : link.MayCall(procedure);
    if (!session.IsLoggedIn() || !mayCall) co_return RawReply{{Outcome::Offline}};

    ServerCall call{
        .procedure = procedure, .body = std::move(body), .token = session.AccessToken(), .callId = NewGuid()};
    auto answer = co_await The<ServerCalls>().Send(call, policy);
    if (answer.status == 401 && session.AccountChanges() == accountChanges) {
        // Renew gets the token this call used: if another call has replaced it meanwhile, no
        // second refresh is sent.
        const bool renewed = co_await session.Renew(call.token);
        if (session.AccountChanges() != accountChanges) co_return RawReply{{Outcome::Stale}};
        if (!renewed) co_return RawReply{{Outcome::Offline}};
        call.token = session.AccessToken();
        // The repeat keeps its callId. Another 401 isn't renewed again but read as a refusal.
        answer = co_await The<ServerCalls>().Send(call, policy);
    }
    if (session.AccountChanges() != accountChanges) co_return RawReply{{Outcome::Stale}};
    co_return ReadAnswer(procedure, std::move(answer), policy);
}

Backend::RawReply Backend::ReadAnswer(const std::string& procedure, ServerAnswer answer, const RetryPolicy& policy) {
    // Returned before ServerLink hears of it, so a full disk counts neither as a failure nor as a
    // success of the connection.
    if (answer.status == ServerAnswer::DiskFull) return {Outcome::FullDisk()};
    if (ServerCalls::Unreachable(answer)) {
        if (!policy.silent) The<ServerLink>().Failed(procedure, answer.status);
        return {{Outcome::Offline}};
    }
    The<ServerLink>().Succeeded(procedure);
    const auto document = JsonDocument::Parse(answer.body);
    const JsonView fields = document ? document->Root() : JsonView();
    const bool refused = answer.status >= 400 || fields["ok"].Bool() == false;
    if (!refused) return fields.IsObject() ? RawReply{{}, std::move(answer.body)} : RawReply{Unreadable(procedure)};
    const std::string* code = fields["error"].Text();
    if (code && *code == "unknown_procedure") LogError("[Backend] The server has no procedure " + procedure);
    // The body goes along with the refusal, because Call can read a value from it too.
    return {Outcome::Refusal(code ? *code : ""), fields.IsObject() ? std::move(answer.body) : ""};
}

Outcome Backend::Unreadable(const std::string& procedure) {
    LogWarning("[Backend] Réponse illisible : " + procedure);
    return {Outcome::Offline};
}

}  // namespace Vorlane
