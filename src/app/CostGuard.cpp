/*
 * Stands between the game and its server transport, and logs an error when a call from a fixed
 * list goes out anew after `ExpectNone`. `Install` wraps the transport that is in use at that
 * moment, so one has to be set already. The wrapper remembers requests from then on, which lets it
 * tell a later retry from a new request. It only reports: the call is passed on either way.
 */
#include "app/CostGuard.h"

#include <algorithm>
#include <set>
#include <string_view>

#include "app/ScreenReader.h"
#include "backend/ServerCalls.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "engine/World.h"
#include "match_scene/MatchRunner.h"

namespace Vorlane {
namespace {

constexpr std::string_view Costly[] = {"account_delete", "board_delete",     "collection_use", "cpu_tournament_play",
                                       "friend_add",     "friend_decline",   "friend_invite",  "friend_remove",
                                       "google_unlink",  "lucky_wheel_spin", "ranked_bot",     "shop_buy",
                                       "sign_out",       "tournament_join",  "wallet_draw"};

// Once true, it stays so until the process ends.
bool expectNone = false;

class WatchedTransport : public ServerTransport {
public:
    explicit WatchedTransport(std::shared_ptr<ServerTransport> transport) : transport(std::move(transport)) {}

private:
    void Call(ServerCall call, std::function<void(ServerAnswer)> answered) override {
        const bool paid = call.body.find("\"request_id\"") != std::string::npos;  // the same in each retry
        // Inserted even before `ExpectNone`, or a retry of an earlier request would look new: a
        // `shop_buy` sent before it and again after it has the same body, so the second insertion
        // returns false. Calls without a request id are told apart by their `callId`.
        const bool isNew = sent.insert(paid ? call.body : call.callId).second;
        // What a video pays for is sent when the video is over, without another tap.
        const bool byVideo = call.body.find("\"pay\":\"ads\"") != std::string::npos;
        if (expectNone && isNew && !byVideo && std::ranges::find(Costly, call.procedure) != std::end(Costly))
            LogError("[CostGuard] A repeated tap sent " + call.procedure + " " + call.body);
        transport->Call(std::move(call), std::move(answered));
    }
    std::unique_ptr<LiveLink> OpenLive(std::string token, LiveEvents events) override {
        return transport->OpenLive(std::move(token), std::move(events));
    }
    std::string Address() const override { return transport->Address(); }

    std::shared_ptr<ServerTransport> transport;
    std::set<std::string> sent;
};

}  // namespace

void CostGuard::Install() {
    auto& calls = The<ServerCalls>();
    calls.Use(std::make_shared<WatchedTransport>(calls.Transport()));
}

void CostGuard::ExpectNone() {
    expectNone = true;
    // The second tap on "pass" is meant to give the turn away.
    const bool asked = ScreenReader::Shows(Texts::Get("Turn_PassConfirm", "CONFIRMER ?"));
    if (auto* match = asked ? nullptr : Scenes::FindFirst<Match::Runtime::MatchRunner>())
        match->Simulation().TurnPassed.Add(match, [](int, int slot) {
            if (slot == 0) LogError("[CostGuard] A repeated tap gave the player's turn away");
        });
}

}  // namespace Vorlane
