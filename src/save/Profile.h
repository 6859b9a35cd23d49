#pragma once
// What the player is and has done, as it stands in the save file and in the cloud: field names are the keys of the
// stored texts, in this order, so neither may change.

#include <string>
#include <vector>

#include "base/Json.h"
#include "match/MatchEnums.h"

namespace Vorlane {

/// The place of a language in `Texts::Languages`, from 1.
enum class LangueGames { none, French, English, Spanish, German };

struct StatRencontreData {
    int idEquipe = 0;  // the profile's own
    int NbrWin = 0, NbrDraw = 0, NbrLose = 0, NbrPlayerGames = 0, NbrGoalsScored = 0, NbrGoalsMissed = 0, NbrPoint = 0;

    void Count(Match::MatchResult result, int scored, int missed, int points);
    bool operator==(const StatRencontreData&) const = default;
    VORLANE_RECORD(idEquipe, NbrWin, NbrDraw, NbrLose, NbrPlayerGames, NbrGoalsScored, NbrGoalsMissed, NbrPoint)
};

/// Team 1 is the player's. A team id of 0 is no team: no match.
struct MatchData {
    int team1Id = 0, team1Score = 0, team2Id = 0, team2Score = 0;

    bool operator==(const MatchData&) const = default;
    VORLANE_RECORD(team1Id, team1Score, team2Id, team2Score)
};

/// Which lessons of the guide a player has seen. It only ever grows.
struct TutorialProgress {
    static constexpr int Lessons = 20, MostLessons = 30;

    int version = 2;  // 1 counted lessons by `step` alone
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
    /// The total afterwards. Less than one point adds nothing, not even an entry.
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

    void ChooseTeam(int team) { idEquipe = stats.idEquipe = team; }
    void AddToHistory(const MatchData& match);

    bool operator==(const ProfileData&) const = default;
    VORLANE_RECORD(idEquipe, stats, nickname, spriteName, avatarPath, rencontresActuel, Historiquerencontres,
                   tutorialAssigned, tutorial, squad, LangueGames)
};

/// The profile as the cloud keeps it, with the marks of the saves that went into it. By them a phone knows whether a
/// save arrived whose answer got lost, and whether the server has forgotten some.
struct CloudProfile : ProfileData {
    static constexpr size_t MostMarks = 64;

    std::vector<std::string> saves;  // newest last
    int saveCount = 0;               // with those whose marks are gone; see Count

    bool Holds(const std::string& mark) const;
    void Mark(std::string mark);
    int Count() const;
    /// Whether that older profile went into this one, even if it is so old that its mark is gone.
    bool Follows(const CloudProfile& older) const;

    bool operator==(const CloudProfile&) const = default;
    VORLANE_RECORD_OF(ProfileData, saves, saveCount)
};

}  // namespace Vorlane
