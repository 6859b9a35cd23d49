#pragma once
// Friends, boards and notices.

#include <cstdint>
#include <string>
#include <vector>

#include "base/Json.h"

namespace Vorlane {

enum class FriendState { Friends, Asked, AskedBy, Blocked };

struct FriendEntry {
    std::string user_id;
    std::string username;
    bool online = false;
    FriendState state = FriendState::Friends;

    VORLANE_RECORD(user_id, username, online, state)
};

/// The answer of "friends_list" and "friend_links".
struct FriendList {
    bool ok = false;
    std::string error;
    std::vector<FriendEntry> friends;

    VORLANE_RECORD(ok, error, friends)
};

/// "friend_links".
struct FriendLinksCall {
    int limit = 100;

    VORLANE_RECORD(limit)
};

/// "friend_add" and "friend_remove", which takes ids alone.
struct FriendCall {
    std::vector<std::string> ids;
    std::vector<std::string> usernames;

    VORLANE_RECORD(ids, usernames)
};

inline constexpr const char *RankedBoard = "ld_ranked", *GlobalBoard = "ld_global";

/// "board_list": the best `limit`, or just the rows of `owner_ids`.
struct BoardCall {
    static constexpr size_t MostOwners = 100;

    std::string board;
    std::vector<std::string> owner_ids;
    int limit = 100;

    VORLANE_RECORD(board, owner_ids, limit)
};

struct BoardRecord {
    std::string rank;
    std::string owner_id;
    std::string username;
    std::string score;
    std::string metadata;  // JSON text

    VORLANE_RECORD(rank, owner_id, username, score, metadata)
};

/// Metadata of the ranked board.
struct RankedMetadata {
    int team_id = 0;
    std::string division;

    VORLANE_RECORD(team_id, division)
};

struct BoardReply {
    std::vector<BoardRecord> records;
    std::vector<BoardRecord> owner_records;

    VORLANE_RECORD(records, owner_records)
};

/// What a notice is about. Friend notices keep the numbers that phones already know.
enum class NoticeCode {
    Challenge = 101,
    ChallengeDeclined = 102,
    FriendJoined = 103,  // reads like FriendAccepted
    TournamentEnded = 110,
    RewardReady = 111,
    FriendRequest = -2,
    FriendAccepted = -3
};

struct Notice {
    std::string id;
    int code = 0;
    std::string subject;
    std::string content;  // JSON text
    std::string sender_id;
    std::string create_time;  // UTC, ISO 8601

    VORLANE_RECORD(id, code, subject, content, sender_id, create_time)
};

/// "notices_list".
struct NoticesCall {
    int limit = 50;

    VORLANE_RECORD(limit)
};

struct NoticeList {
    std::vector<Notice> notices;  // the newest first
    int64_t now = 0;              // server time in Unix seconds: the phone's clock may be wrong

    VORLANE_RECORD(notices, now)
};

/// "notices_delete".
struct NoticeIds {
    std::vector<std::string> ids;

    VORLANE_RECORD(ids)
};

/// The content of a friend's notice.
struct FriendNotice {
    std::string username;
    std::string from_id;
    std::string from;

    VORLANE_RECORD(username, from_id, from)
};

}  // namespace Vorlane
