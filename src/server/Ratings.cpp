/*
 * Stores each player's ranked record, answers for the ranked profile and tells a client whether
 * its version fits. The ratings table holds the rating and the counts; the division is derived
 * from the rating whenever it is needed, and the rank comes from the board. Set writes both table
 * and board, so a rating changed without it would leave the two apart.
 */
#include "server/Ratings.h"

#include "protocol/Social.h"
#include "server/Boards.h"
#include "server/ClientVersions.h"
#include "server/Procedures.h"
#include "server/Topics.h"

namespace Vorlane {
namespace {

Compatibility CheckClient(Caller& caller, const CompatibilityCall& call) {
    const auto& versions = caller.settings.versions;
    const bool fits = IsUpToDate(caller.settings, call.client_version, call.match_protocol);
    // An outdated client still gets ok = true, since the check itself succeeded; compatible and
    // error carry the outcome.
    return {.ok = true,
            .compatible = fits,
            .error = fits ? "" : UpdateRequired,
            .minimum_version = versions.minimum,
            .match_protocol = MatchProtocol};
}

RankedProfile ReadProfile(Caller& caller, const Nothing&) {
    const RankedRecord record = Ratings::Of(caller, caller.account);
    return {.ok = true,
            .rating = record.rating,
            .division = DivisionOf(record.rating),
            .games = record.games,
            .wins = record.wins,
            .draws = record.draws,
            .losses = record.losses,
            .rank = Boards::RankOf(caller, RankedBoard, caller.account)};
}

}  // namespace

void AddRanked(Procedures& procedures) {
    // Open to anybody, so a client can ask before it has a session.
    procedures.Add("client_compatibility", &CheckClient, Procedures::Access::Anybody);
    procedures.Add("ranked_profile", &ReadProfile);
}

RankedRecord Ratings::Of(Work& work, const std::string& account) {
    const auto row = work.store.Row<int, int, int, int, int>(
        "SELECT rating, games, wins, draws, losses FROM ratings WHERE account = ?", account);
    // Without a row the player counts as a newcomer, with the default rating and no games.
    if (!row) return {};
    const auto& [rating, games, wins, draws, losses] = *row;
    return {rating, games, wins, draws, losses};
}

void Ratings::Set(Work& work, const std::string& account, const RankedRecord& record) {
    // The whole row is replaced, so the record must be complete: take it from Of and change that.
    work.store.Run("INSERT OR REPLACE INTO ratings VALUES (?, ?, ?, ?, ?, ?)", account, record.rating, record.games,
                   record.wins, record.draws, record.losses);
    // A record without games is stored but stays off the board.
    if (record.games == 0) return;
    const int team = work.store.Value<int>("SELECT team_id FROM accounts WHERE id = ?", account).value_or(0);
    Boards::Set(work, RankedBoard, account, record.rating, ToJson(RankedMetadata{team, DivisionOf(record.rating)}));
}

}  // namespace Vorlane
