#pragma once
// Getting into a match: searching and joining over the live channel, and the calls that return a match's id.

#include <optional>
#include <string>
#include <vector>

#include "protocol/Live.h"
#include "protocol/MatchPlay.h"
#include "protocol/Ranked.h"

namespace Vorlane {

/// The version of the match messages and of the rules. Phone and server must have the same one. Raise it also when a
/// power, a collision or anything else changes that each phone works out for itself: otherwise, an old and a new phone
/// show different matches.
inline constexpr int MatchProtocol = 3;
/// The error of every refusal that an update of the game would solve; it may be part of a longer text.
inline constexpr const char* UpdateRequired = "client_update_required";

/// The text properties of a search. Numbers are sent as texts here, too.
struct TicketLabels {
    std::string mode = "ranked";  // or "tournament"
    std::string client_version;
    std::string match_protocol;
    std::optional<std::string> tournament;

    VORLANE_RECORD(mode, client_version, match_protocol, tournament)
};

struct TicketNumbers {
    int rating = 0, team_id = 0;

    VORLANE_RECORD(rating, team_id)
};

/// A search for an opponent. `query` lists what the other's ticket must meet:
/// "+properties.mode:ranked +properties.rating:>=850 +properties.rating:<=1150".
struct SearchTicket {
    int min = 2, max = 2;  // players
    std::string query;
    TicketLabels strings;
    TicketNumbers numbers;

    VORLANE_RECORD(min, max, query, strings, numbers)
};

/// What a phone tells about its player when it joins, all as texts.
struct JoinAbout {
    std::string emote_packs;  // EmotePackIds as JSON text
    std::string client_version;
    std::string match_protocol;
    std::optional<std::string> team_id, username;  // not used: the server has its own records

    VORLANE_RECORD(emote_packs, client_version, match_protocol, team_id, username)
};

struct EmotePackIds {
    std::vector<std::string> ids;

    VORLANE_RECORD(ids)
};

// --- from the phone, on the live channel ---

/// The refusal of every request that leads into a match while another phone of this account plays one, even the same.
/// With `abandons` that phone loses it: the player gives it up, or continues it here if it is the same.
inline constexpr const char* PlaysElsewhere = "match_elsewhere";

/// "search", answered with the ticket's id.
struct LiveSearch : LiveRequest {
    SearchTicket ticket;
    bool abandons = false;  // see PlaysElsewhere

    VORLANE_RECORD_OF(LiveRequest, ticket, abandons)
};

/// "stop_search". Succeeds even if the ticket has gone already.
struct LiveStopSearch : LiveRequest {
    std::string ticket;

    VORLANE_RECORD_OF(LiveRequest, ticket)
};

/// "join", answered with the match's id, or refused: UpdateRequired, PlaysElsewhere, "match_gone", "not_invited".
struct LiveJoin : LiveRequest {
    std::string match;
    JoinAbout about;
    bool fresh = false;     // this phone knows nothing of the match, not even its start
    bool abandons = false;  // see PlaysElsewhere

    VORLANE_RECORD_OF(LiveRequest, match, about, fresh, abandons)
};

/// "leave".
struct LiveLeave : LiveRequest {
    std::string match;

    VORLANE_RECORD_OF(LiveRequest, match)
};

/// "send", which has no answer.
struct LiveSend : LiveRequest {
    std::string match;
    OnlineOp op{};
    std::string body = "{}";

    VORLANE_RECORD_OF(LiveRequest, match, op, body)
};

// --- from the server, on the live channel ---

struct LiveFound {
    std::string on = "found";
    std::string ticket;
    std::string match;

    VORLANE_RECORD(on, ticket, match)
};

struct LiveMatchMessage {
    std::string on = "match";
    std::string match;
    OnlineOp op{};
    std::string body;

    VORLANE_RECORD(on, match, op, body)
};

// --- calls ---

/// "ranked_bot": asks for a computer opponent, when nobody was found in time.
struct FallbackRequest : CompatibilityCall {
    int rating = 0;
    int team_id = 0;
    std::string tournament;

    VORLANE_RECORD_OF(CompatibilityCall, rating, team_id, tournament)
};

/// "friend_invite", and "friend_decline" with the challenger's id.
struct InviteRequest : CompatibilityCall {
    std::string user_id;
    int team_id = 0;
    bool abandons = false;  // see PlaysElsewhere

    VORLANE_RECORD_OF(CompatibilityCall, user_id, team_id, abandons)
};

/// "cpu_tournament_play".
struct CpuCupRequest : CompatibilityCall {
    std::string id;
    int team_id = 0;
    bool abandons = false;  // see PlaysElsewhere

    VORLANE_RECORD_OF(CompatibilityCall, id, team_id, abandons)
};

/// The answer of all four: the match to join.
struct MatchReply {
    bool ok = false;
    std::string match_id;
    std::string error;

    VORLANE_RECORD(ok, match_id, error)
};

/// The content of a challenge's notice, and of its refusal.
struct FriendInviteMessage {
    std::string match_id;
    std::string from_id;
    std::string from;  // name of the player who challenged or declined
    int team_id = 0;

    VORLANE_RECORD(match_id, from_id, from, team_id)
};

}  // namespace Vorlane
