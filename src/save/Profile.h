#pragma once
// The player's profile, as stored in the save file and in the cloud. Field names and their order are part of the stored
// format, so neither may change.

#include <string>
#include <vector>

#include "base/Json.h"
#include "match/MatchEnums.h"

namespace Vorlane {

/// A language's position in `Texts::Languages`, counted from 1.
enum class LangueGames { none, French, English, Spanish, German };

struct StatRencontreData {
    int idEquipe = 0;  // the profile's own
    int NbrWin = 0, NbrDraw = 0, NbrLose = 0, NbrPlayerGames = 0, NbrGoalsScored = 0, NbrGoalsMissed = 0, NbrPoint = 0;

    void Count(Match::MatchResult result, int scored, int missed, int points);
    bool operator==(const StatRencontreData&) const = default;
    VORLANE_RECORD(idEquipe, NbrWin, NbrDraw, NbrLose, NbrPlayerGames, NbrGoalsScored, NbrGoalsMissed, NbrPoint)
};

/// Team 1 is the player's. A team id of 0 means that there is no match.
struct MatchData {
    int team1Id = 0, team1Score = 0, team2Id = 0, team2Score = 0;

    bool operator==(const MatchData&) const = default;
    VORLANE_RECORD(team1Id, team1Score, team2Id, team2Score)
};

/// Which lessons of the guide a player has seen. It only ever grows.
struct TutorialProgress {
    static constexpr int Lessons = 20, MostLessons = 30;

    int version = 2;  // version 1 only had `step`
    int step = 0;
    int lessonsSeen = 0;  // bit n: lesson n
    bool completed = false, skipped = false;

    /// The lessons seen, whatever version wrote the record.
    static int SeenFor(int version, int step, int lessonsSeen);

    bool Finished() const { return completed || skipped; }
    bool HasSeen(int lesson) const;  // all of them, once finished
    bool HasSeenAll() const;
    void MarkSeen(int lesson);

    bool operator==(const TutorialProgress&) const = default;
    VORLANE_RECORD(version, step, lessonsSeen, completed, skipped)
};

/// Experience by match player id. Levels follow from it: see Match::SquadProgression.
struct SquadProgressData {
    struct Entry {
        int playerId = 0, xp = 0;

        bool operator==(const Entry&) const = default;
        VORLANE_RECORD(playerId, xp)
    };
    std::vector<Entry> entries;

    int GetXp(int playerId) const;
    /// Returns the new total. An amount below 1 changes nothing.
    int AddXp(int playerId, int amount);

    bool operator==(const SquadProgressData&) const = default;
    VORLANE_RECORD(entries)
};

struct ProfileData {
    static constexpr size_t HistoryCapacity = 10;

    int idEquipe = 0;  // below 1: no team chosen yet
    StatRencontreData stats;
    std::string nickname, spriteName;
    std::string avatarPath;                       // a local picture
    MatchData rencontresActuel;                   // the next one against the computer
    std::vector<MatchData> Historiquerencontres;  // oldest first
    bool tutorialAssigned = false;
    TutorialProgress tutorial;
    SquadProgressData squad;
    Vorlane::LangueGames LangueGames = Vorlane::LangueGames::none;
    /// The server soon deletes accounts that were used on one day only, unless they have finished a match.
    bool finishedLocalMatch = false;

    void ChooseTeam(int team) { idEquipe = stats.idEquipe = team; }
    void AddToHistory(const MatchData& match);

    bool operator==(const ProfileData&) const = default;
    VORLANE_RECORD(idEquipe, stats, nickname, spriteName, avatarPath, rencontresActuel, Historiquerencontres,
                   tutorialAssigned, tutorial, squad, LangueGames, finishedLocalMatch)
};

/// The profile as the cloud stores it, with a mark for each save that went into it. The marks tell a phone whether a
/// save arrived although its answer was lost, and whether the server has lost some.
struct CloudProfile : ProfileData {
    static constexpr size_t MostMarks = 64;

    std::vector<std::string> saves;  // newest last
    int saveCount = 0;               // includes saves whose marks were dropped; see Count

    bool Holds(const std::string& mark) const;
    void Mark(std::string mark);
    int Count() const;
    /// Whether this profile contains that older one, even if its mark was already dropped.
    bool Follows(const CloudProfile& older) const;

    bool operator==(const CloudProfile&) const = default;
    VORLANE_RECORD_OF(ProfileData, saves, saveCount)
};

}  // namespace Vorlane
