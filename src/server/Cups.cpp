#include "server/Cups.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "cards/BotSquad.h"
#include "cards/CardProgression.h"
#include "server/Collections.h"

namespace Vorlane {
namespace {

using Names = std::vector<std::string>;
using Stage = ServerSettings::Cup::Stage;

constexpr size_t SquadSize = 4;
constexpr const char* Formations[] = {"1-2", "2-1", "3-0", "0-3"};

bool Contains(const Names& names, const std::string& name) {
    return std::ranges::find(names, name) != names.end();
}

bool IsKeeper(const std::string& card) {
    const PlayerCard* player = CollectionCatalog::FindPlayer(card);
    return player && player->role == Match::PlayerRole::Gardien;
}

/// A keeper, then three others, all different and the player's own.
bool IsSquadOf(const PlayerCollection& owned, const Names& squad) {
    if (squad.size() != SquadSize || !IsKeeper(squad[0])) return false;
    for (size_t i = 0; i < squad.size(); ++i) {
        if (!CollectionCatalog::FindPlayer(squad[i]) || !owned.Has(squad[i])) return false;
        if (i > 0 && (IsKeeper(squad[i]) || std::find(squad.begin(), squad.begin() + std::ptrdiff_t(i), squad[i]) !=
                                                squad.begin() + std::ptrdiff_t(i)))
            return false;
    }
    return true;
}

/// The player's usual squad of five without one defender.
Names FirstSquad(const PlayerCollection& owned) {
    Names squad = owned.squad;
    if (squad.size() > SquadSize) squad.erase(squad.begin() + 1);
    return squad;
}

const Stage& StageOf(const Work& work, const std::string& name) {
    const auto& stages = work.settings.cup.stages;
    const auto found = std::ranges::find(stages, name, &Stage::stage);
    return found == stages.end() ? stages.front() : *found;
}

/// Chooses a card for each position of the formation.
std::vector<OnlineCpuPlayer> RosterOf(const BotSquad& squad, const Match::Formation& formation) {
    const auto cards = squad.Cards();
    std::vector<OnlineCpuPlayer> roster;
    std::set<int> used;
    for (int i = 0; i < formation.TotalPlayers(); ++i) {
        const Match::PlayerRole role = formation.RoleAt(i);
        const PlayerCard& card = *cards[CardSquadSource::Take(cards, role, used)];
        const auto ratings =
            CardProgression::Ratings(card, squad.Level(), squad.TalentFor(card), squad.TrainingFor(card.role));
        roster.push_back({card.id, card.ShortName(), role, squad.Level(), ratings.power, ratings.glide,
                          ratings.stability, ratings.control, ratings.strike});
    }
    return roster;
}

/// A stage's prize in this run. If an earlier run won it: a quarter of the coins, no tickets.
Stage Worth(const CupRun& run, Stage stage) {
    if (!Contains(run.wonBefore, stage.stage)) return stage;
    stage.pieces = int(std::nearbyint(stage.pieces / 4.0));
    stage.billets = 0;
    return stage;
}

Names WonBy(Work& work, const std::string& account) {
    const auto won =
        work.store.Value<std::string>("SELECT won FROM cups WHERE account = ? AND cup = ?", account, Cups::Id);
    return won ? FromJson<Names>(*won).value_or(Names()) : Names();
}

void Keep(Work& work, const std::string& account, const CupRun& run, const Names& won) {
    work.store.Run("INSERT OR REPLACE INTO cups VALUES (?, ?, ?, ?)", account, Cups::Id, ToJson(run), ToJson(won));
}

CupRun Begin(Work& work, int index, Names squad, const std::string& formation, Names won) {
    CupRun run = CupRun::Begin(index, int64_t(work.chance.Next()));
    run.squad = std::move(squad);
    run.formation = formation;
    run.wonBefore = std::move(won);
    return run;
}

/// Describes a run for phones.
class Telling {
public:
    Telling(Work& work, const std::string& account, Tournament& told)
        : work(work),
          told(told),
          player(work.store.Value<std::string>("SELECT name FROM accounts WHERE id = ?", account).value_or("")) {}

    void Tell(const CupRun& run) {
        told.joined = true;
        told.stage = run.stage;
        told.formation = run.formation;
        told.squad = run.squad;
        told.group_round = run.GroupRound();
        told.run_index = run.index;
        told.matches = run.GroupRound();
        if (const int opponent = run.Opponent()) told.opponent_name = NameOf(opponent);
        TellGroup(run);
        for (const CupRun::Round& round : run.rounds)
            told.bracket_rounds.push_back({round.stage, TeamsOf(round.teams), round.winners});
        if (!run.rounds.empty()) told.bracket = told.bracket_rounds.front().teams;
    }

private:
    std::string NameOf(int team) const { return team == 0 ? player : Cups::NameOf(work, team); }
    std::vector<TournamentTeam> TeamsOf(const std::vector<int>& ids) const {
        std::vector<TournamentTeam> teams;
        for (int id : ids) teams.push_back({id, NameOf(id)});
        return teams;
    }
    void TellGroup(const CupRun& run) {
        int rank = 0;
        for (const CupRun::Team& team : run.Standings(0))
            told.standings.push_back({.name = NameOf(team.id),
                                      .rank = ++rank,
                                      .points = team.points,
                                      .played = team.played,
                                      .gf = team.gf,
                                      .ga = team.ga,
                                      .team_id = team.id,
                                      .mine = team.id == 0});
    }

    Work& work;
    Tournament& told;
    std::string player;
};

/// Adds up the prizes of all stages, and those that the player can still win.
void TellPrizes(const Work& work, const CupRun& run, const Names& won, Tournament& told) {
    CupRun next = run;
    if (run.Finished()) next.wonBefore = won;
    for (const Stage& stage : work.settings.cup.stages) {
        told.total_pieces += stage.pieces;
        told.total_billets += stage.billets;
        const bool completed = run.HasWon(stage.stage);
        const Stage now = Worth(run, stage), later = Worth(next, stage);
        told.reward_history.push_back({stage.stage, Contains(won, stage.stage), completed, now.pieces, now.billets});
        if (completed && !run.Finished()) continue;
        told.available_pieces += later.pieces;
        told.available_billets += later.billets;
    }
}

}  // namespace

std::string Cups::NameOf(const Work& work, int team) {
    const size_t place = size_t(-team - 1001);
    return place < work.settings.cup.teams.size() ? work.settings.cup.teams[place] : "";
}

OnlineConfig Cups::RulesOf(const Work& work, const std::string& stage) {
    OnlineConfig rules = work.settings.matches.rules;
    rules.pions = int(SquadSize);
    if (stage == "quarter" || stage == "semi" || stage == "final") {
        rules.end_condition = "goals";
        rules.goals_to_win = 1;
        rules.match_duration = 600;
    }
    return rules;
}

Tournament Cups::Describe(Work& work, const std::string& account) {
    Tournament told{.id = Id,
                    .title = Title,
                    .description = "Tournoi d'exhibition · tes premiers pas vers le titre",
                    .image_key = "UI/Tournaments/exhibition_champions",
                    .cpu_only = true,
                    .participants = int(CupRun::Teams),
                    .format = "knockout",
                    .playable = true,
                    .phase = "open",
                    .entry = {.type = "free"},
                    .scoring = {3, 1, 0, 0}};
    const auto stored =
        work.store.Value<std::string>("SELECT run FROM cups WHERE account = ? AND cup = ?", account, Id);
    const auto run = stored ? FromJson<CupRun>(*stored) : std::nullopt;
    if (run) Telling(work, account, told).Tell(*run);
    told.rules = TournamentRules::Of(RulesOf(work, told.stage));
    TellPrizes(work, run.value_or(CupRun::Begin(0, 0)), WonBy(work, account), told);
    return told;
}

void Cups::Join(Work& work, const std::string& account) {
    if (work.store.Value<int>("SELECT 1 FROM cups WHERE account = ? AND cup = ?", account, Id)) return;
    Keep(work, account, Begin(work, 0, FirstSquad(Collections::Of(work, account)), Formations[0], {}), {});
}

CupRun Cups::RunOf(Work& work, const std::string& account) {
    const auto stored =
        work.store.Value<std::string>("SELECT run FROM cups WHERE account = ? AND cup = ?", account, Id);
    const auto run = stored ? FromJson<CupRun>(*stored) : std::nullopt;
    if (!run) throw Refusal{"not_joined"};
    return *run;
}

void Cups::SetFormation(Work& work, const std::string& account, const CupFormationCall& call) {
    CupRun run = RunOf(work, account);
    if (call.restart && !run.Finished()) throw Refusal{"run_unfinished"};
    if (!IsSquadOf(Collections::Of(work, account), call.squad)) throw Refusal{"invalid_squad"};
    if (std::ranges::find(Formations, call.formation) == std::end(Formations)) throw Refusal{"invalid_formation"};
    const Names won = WonBy(work, account);
    if (call.restart)
        run = Begin(work, run.index + 1, call.squad, call.formation, won);
    else
        run.squad = call.squad, run.formation = call.formation;
    Keep(work, account, run, won);
}

Cups::Gain Cups::Count(Work& work, const std::string& account, int goals, int against, const std::string& match) {
    CupRun run = RunOf(work, account);
    Names won = WonBy(work, account);
    const int before = run.teams[0].points;
    const std::string stage = run.Play(goals, against);
    Gain gain{.stage = run.stage, .points = run.teams[0].points - before, .total = run.teams[0].points};
    if (!stage.empty()) {
        const Stage prize = Worth(run, StageOf(work, stage));
        gain.prize = {.pieces = prize.pieces, .billets = prize.billets};
        Wallets::Earn(work, account, gain.prize, "cup", match);
        if (!Contains(won, stage)) won.push_back(stage);
    }
    Keep(work, account, run, won);
    return gain;
}

OnlinePlayer Cups::OpponentOf(Work& work, const CupRun& run) {
    const int team = run.Opponent();
    const Stage& stage = StageOf(work, run.stage);
    const std::string formation = Formations[size_t(-team) % std::size(Formations)];
    // Computer teams play without powers, so their cards promise none.
    const BotSquad squad{.id = "cup-team" + std::to_string(team), .games = stage.games, .powers = false};
    return {.cpu_roster = RosterOf(squad, *Match::Formation::TryParse(formation)),
            .user_id = squad.id,
            .username = NameOf(work, team),
            .team_id = team,
            .games = stage.games,
            .bot = true,
            .skill = stage.skill,
            .formation = formation};
}

}  // namespace Vorlane
