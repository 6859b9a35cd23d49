/*
 * Serves the ranked mode: the player's rating, the divisions and two leaderboards. Division
 * lookups search the shared table `Divisions`, whose positions also select the name and colour
 * here. The rating is stored on the phone after each successful read, so that it can be shown
 * before the next one is done. Both leaderboards turn server records into entries through `Rows`
 * and keep the last result, which a failed call leaves untouched.
 */
#include "player/RankedService.h"

#include <algorithm>
#include <array>

#include "backend/Backend.h"
#include "backend/GameSave.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "engine/Preferences.h"
#include "player/FriendsService.h"
#include "protocol/Social.h"

namespace Vorlane {
namespace {

struct Look {
    std::string_view text, french;
    Color color;
};
/// In the order of `Divisions`.
constexpr std::array<Look, Divisions.size()> Looks{{{"Ranked_Div_Bronze", "Bronze", Color::Hex(0xE6955C)},
                                                    {"Ranked_Div_Silver", "Argent", Color::Hex(0xDFE6EE)},
                                                    {"Ranked_Div_Gold", "Or", Color::Hex(0xFFD15C)},
                                                    {"Ranked_Div_Platinum", "Platine", Color::Hex(0x8FF0E4)},
                                                    {"Ranked_Div_Diamond", "Diamant", Color::Hex(0x9CC4FF)},
                                                    {"Ranked_Div_Legend", "Légende", Color::Hex(0xE0A2FF)}}};

const Look* Find(std::string_view key) {
    const auto step = std::ranges::find(Divisions, key, &DivisionStep::key);
    // The position in `Divisions` is the index into `Looks`, so both must keep the same order. An
    // unknown key gives null, and the callers have their own fallback.
    return step == Divisions.end() ? nullptr : &Looks[size_t(step - Divisions.begin())];
}

auto StepAbove(int rating) {
    // Finds the first division whose floor is above the rating, which needs the floors in
    // ascending order. With floors of 0, 100 and 200, a rating of 100 finds 200, so a player
    // exactly on a floor already belongs to that division.
    return std::ranges::upper_bound(Divisions, rating, {}, &DivisionStep::floor);
}

std::string RatingKey() {
    // The account is part of the key, so that accounts on one phone don't see each other's rating.
    return "ranked.rating." + The<GameSave>().AccountId();
}

std::vector<RankedEntry> Rows(const std::vector<BoardRecord>& records) {
    const std::string& player = The<BackendSession>().UserId();
    std::vector<RankedEntry> rows;
    for (const BoardRecord& record : records) {
        // Unreadable metadata doesn't cost the row: the team stays at its default and the division
        // is worked out from the rating.
        const auto metadata = FromJson<RankedMetadata>(record.metadata).value_or(RankedMetadata());
        const int rating = ReadNumber(record.score);
        rows.push_back({.rank = ReadNumber(record.rank),
                        .userId = record.owner_id,
                        .username = record.username,
                        .rating = rating,
                        .teamId = metadata.team_id,
                        .division = metadata.division.empty() ? DivisionOf(rating) : metadata.division,
                        .own = record.owner_id == player});
    }
    return rows;
}

}  // namespace

int Division::Floor(int rating) {
    const auto above = StepAbove(rating);
    // A rating below the first floor has no division beneath it, so it gets the first one.
    return above == Divisions.begin() ? above->floor : (above - 1)->floor;
}
int Division::NextFloor(int rating) {
    const auto above = StepAbove(rating);
    // In the highest division there is no next floor: callers must check for -1 before they work
    // out progress.
    return above == Divisions.end() ? -1 : above->floor;
}
std::string Division::Name(std::string_view key) {
    const Look* look = Find(key);
    // A division this version doesn't know is shown by its key.
    return look ? Texts::Get(look->text, look->french) : std::string(key);
}
Color Division::ColorOf(std::string_view key) {
    const Look* look = Find(key);
    return look ? look->color : Color::White;
}
std::string Division::Icon(std::string_view key) {
    return Find(key) ? "UI/Ranks/" + std::string(key) : "";
}

Task<Reply<RankedProfile>> RankedService::Read() {
    const auto reply = co_await Backend::Call<RankedProfile>("ranked_profile");
    if (reply) Preferences::Set(RatingKey(), reply->rating);
    co_return reply;
}

int RankedService::Rating() const {
    // Before the first read the stored rating is used, or a newcomer's if none was stored for this
    // account.
    return Loaded() ? Current().rating : Preferences::Int(RatingKey(), NewcomersRating);
}

Task<Reply<std::vector<RankedEntry>>> RankedService::LoadTop(int limit) {
    const auto reply = co_await Backend::Call<BoardReply>("board_list", BoardCall{.board = RankedBoard, .limit = limit},
                                                          RetryPolicy::ForPlayer());
    if (!reply) co_return reply.outcome;
    // Assigns and returns in one step, so `LastTop` can show this list while a later call is
    // running.
    co_return top = Rows(reply->records);
}

std::vector<RankedEntry> RankedService::LastTop(int limit) const {
    // Returns fewer rows if fewer were loaded, and none before the first load.
    return {top.begin(), top.begin() + std::min<ptrdiff_t>(limit, ptrdiff_t(top.size()))};
}

Task<Reply<std::vector<RankedEntry>>> RankedService::LoadFriends() {
    // The friends must be current first, since their ids make up the request below.
    const Outcome known = co_await The<FriendsService>().Refresh();
    if (!known) co_return known;
    // The player comes first, so that the limit on owners can cut off friends but not the player.
    std::vector<std::string> owners{The<BackendSession>().UserId()};
    for (const FriendEntry& entry : The<FriendsService>().Current().friends)
        if (entry.state == FriendState::Friends && owners.size() < BoardCall::MostOwners)
            owners.push_back(entry.user_id);

    const auto reply =
        co_await Backend::Call<BoardReply>("board_list", BoardCall{.board = RankedBoard, .owner_ids = owners});
    if (!reply) co_return reply.outcome;
    auto rows = Rows(reply->owner_records);
    std::ranges::sort(rows, {}, &RankedEntry::rank);  // the server also orders those with the same rating
    // The server's ranks count all players. Here they become places among friends: 12, 40 and 97
    // turn into 1, 2 and 3.
    for (size_t i = 0; i < rows.size(); ++i) rows[i].rank = int(i) + 1;
    co_return friends = rows;
}

}  // namespace Vorlane
