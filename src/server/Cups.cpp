/*
 * Runs a player's exhibition cup on the server: stores the run, describes it for phones, pays the
 * prizes and builds the computer opponents. Apart from settings, what lasts sits in one row of
 * `cups` for each account and cup, with the current run and the list of stages won so far, both as
 * JSON. Join creates the row, SetFormation changes the run or starts the next one, and Count feeds
 * a result to CupRun::Play, pays and saves. CupRun holds the rules of play; the code here adds
 * coins, tickets, squads and names. A run keeps the stages won before it started, which decides
 * between a full prize and a reduced one.
 */
#include "server/Cups.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>

#include "cards/BotSquad.h"
#include "cards/CardProgression.h"
#include "cards/SquadRules.h"
#include "match/MatchConfig.h"
#include "server/Accounts.h"
#include "server/Collections.h"
#include "server/MatchPay.h"
#include "server/Wallets.h"

namespace Vorlane {
namespace {

using Names = std::vector<std::string>;
using Stage = ServerSettings::Cup::Stage;

constexpr size_t SquadSize = 4;
// The first one is what a player gets on joining. Computer teams take theirs by team number, so a
// change of order or length gives them other formations.
constexpr const char* Formations[] = {"1-2", "2-1", "3-0", "0-3"};
/// Phones have a crest and a translated name for each, by its id.
constexpr std::array Teams{"Lune Haute",      "Vieux Baobab",     "Phare de l'Est",    "Tortues Bleues",
                           "Ruche Noire",     "Grand Marché",     "Étoile des Dunes",  "Sentier Rouge",
                           "Calebasse d'Or",  "Criquets du Nord", "Vent Salé",         "Pont des Lianes",
                           "Sources Claires", "Tambour Blanc",    "Plaine aux Buffles"};
static_assert(Teams.size() == CupRun::Teams - 1);  // the player's team is the last one

bool Contains(const Names& names, const std::string& name) {
    return std::ranges::find(names, name) != names.end();
}

/// A keeper, then three others, all different and the player's own.
bool IsSquadOf(const PlayerCollection& owned, const Names& squad) {
    // The first test puts a keeper in front, the second rules out another one further back. The
    // set drops repeated names, so a squad with a card twice comes out smaller than four.
    if (squad.size() != SquadSize || !SquadRules::IsKeeper(squad[0])) return false;
    if (std::ranges::count_if(squad, &SquadRules::IsKeeper) != 1) return false;
    if (std::set(squad.begin(), squad.end()).size() != SquadSize) return false;
    return std::ranges::all_of(
        squad, [&](const std::string& card) { return CollectionCatalog::FindPlayer(card) && owned.Has(card); });
}

/// The player's usual squad of five without one defender.
Names FirstSquad(const PlayerCollection& owned) {
    Names squad = owned.squad;
    // Index 1 goes, so that the card at index 0 stays in front, where IsSquadOf expects the
    // keeper. A squad of four or fewer is kept as it is.
    if (squad.size() > SquadSize) squad.erase(squad.begin() + 1);
    return squad;
}

// A name that the settings don't list gives the first stage. The list must not be empty, and the
// result refers to the settings themselves, so copy it before changing it, as PrizeOf does.
const Stage& StageOf(const Work& work, const std::string& name) {
    const auto& stages = work.settings.cup.stages;
    const auto found = std::ranges::find(stages, name, &Stage::stage);
    return found == stages.end() ? stages.front() : *found;
}

/// Chooses a card for each position of the formation.
std::vector<OnlineCpuPlayer> RosterOf(const BotSquad& squad, const Match::Formation& formation) {
    const auto cards = squad.Cards();
    std::vector<OnlineCpuPlayer> roster;
    // Shared by the calls of Take for all positions. It must live outside the loop, or each
    // position would be filled without regard to the earlier ones.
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

/// The stage with its prize in this run. If an earlier run won it: fewer coins, no tickets.
Stage PrizeOf(const CupRun& run, Stage stage) {
    if (!Contains(run.wonBefore, stage.stage)) return stage;
    // Halves go to the even number in the default rounding mode: a quotient of 2.5 gives 2, and
    // 3.5 gives 4. `stage` is a copy, so the settings keep the full prize.
    stage.pieces = int(std::nearbyint(double(stage.pieces) / StageReward::ReplayDivisor));
    stage.billets = 0;
    return stage;
}

// Empty when there is no row, when the text can't be parsed, or when its lists are damaged.
// Callers treat all three alike, as a player who hasn't joined.
std::optional<CupRun> FindRun(Work& work, const std::string& account) {
    const auto text =
        work.store.Value<std::string>("SELECT run FROM cups WHERE account = ? AND cup = ?", account, Cups::Id);
    auto run = text ? FromJson<CupRun>(*text) : std::nullopt;
    if (run && !run->IsSound()) run.reset();
    return run;
}

// Read apart from the run, so that a damaged run doesn't lose the list of stages whose first prize
// has been paid.
Names WonBy(Work& work, const std::string& account) {
    const auto won =
        work.store.Value<std::string>("SELECT won FROM cups WHERE account = ? AND cup = ?", account, Cups::Id);
    return won ? FromJson<Names>(*won).value_or(Names()) : Names();
}

// Replaces the whole row, so the won list has to be passed even if only the run has changed.
void Save(Work& work, const std::string& account, const CupRun& run, const Names& won) {
    work.store.Run("INSERT OR REPLACE INTO cups VALUES (?, ?, ?, ?)", account, Cups::Id, ToJson(run), ToJson(won));
}

CupRun Begin(Work& work, int index, Names squad, const std::string& formation, Names won) {
    CupRun run = CupRun::Begin(index, int64_t(work.random.Next()));
    run.squad = std::move(squad);
    run.formation = formation;
    // A snapshot from the start of the run. Stages won during the run go to the stored list but
    // not here, so a first win still counts as one until the next run begins.
    run.wonBefore = std::move(won);
    return run;
}

void DescribeRun(Work& work, const std::string& account, const CupRun& run, Tournament& cup) {
    const std::string player = NameOf(work, account);
    const auto nameOf = [&](int team) { return team == 0 ? player : Cups::NameOf(team); };
    const auto teamsOf = [&](const std::vector<int>& ids) {
        std::vector<TournamentTeam> teams;
        for (int id : ids) teams.push_back({id, nameOf(id)});
        return teams;
    };
    cup.joined = true;
    cup.stage = run.stage;
    cup.formation = run.formation;
    cup.squad = run.squad;
    cup.group_round = run.GroupRound();
    cup.run_index = run.index;
    cup.matches = run.GroupRound();
    // Opponent 0 means that the run is over. Without this test, the player would be named as the
    // opponent, since 0 is also the player's own id.
    if (const int opponent = run.Opponent()) cup.opponent_name = nameOf(opponent);
    int rank = 0;
    for (const CupRun::Team& team : run.Standings(0))
        cup.standings.push_back({.name = nameOf(team.id),
                                 .rank = ++rank,
                                 .points = team.points,
                                 .played = team.played,
                                 .gf = team.gf,
                                 .ga = team.ga,
                                 .team_id = team.id,
                                 .mine = team.id == 0});
    for (const CupRun::Round& round : run.rounds)
        cup.bracket_rounds.push_back({round.stage, teamsOf(round.teams), round.winners});
    // Repeats the teams of the first knockout round; it isn't filled while no round has been
    // drawn.
    if (!run.rounds.empty()) cup.bracket = cup.bracket_rounds.front().teams;
}

/// What a stage would pay today, if `left` coins remain of the day's limit. A first prize is always paid in full.
int PaidToday(const CupRun& run, const Stage& prize, int& left) {
    if (!Contains(run.wonBefore, prize.stage)) return prize.pieces;
    // `left` shrinks from call to call, so the stages share one limit: with 50 left, two repeated
    // prizes of 30 pay 30 and then 20. A first prize leaves it untouched.
    const int paid = std::min(prize.pieces, left);
    left -= paid;
    return paid;
}

/// Adds up the prizes of all stages, and those that the player can still win today.
void DescribePrizes(const Work& work, const CupRun& run, const Names& won, int left, Tournament& cup) {
    // For an unfinished run this is the run itself. After a finished one, the stages won so far
    // count as won before, just as Begin will set them on a restart.
    CupRun next = run;  // the run whose prizes the player can still win
    if (run.Finished()) next.wonBefore = won;
    // The loop makes two separate forecasts, one for the prizes still available and one for the
    // history of this run. With a single counter, each would use up coins of the other.
    int leftInRun = left;
    for (const Stage& stage : work.settings.cup.stages) {
        cup.total_pieces += stage.pieces;
        cup.total_billets += stage.billets;
        const bool completed = run.HasWon(stage.stage);
        const Stage now = PrizeOf(run, stage), later = PrizeOf(next, stage);
        const auto paid = run.paid.find(stage.stage);
        // Shows what was really paid, which the day's limit may have cut. The prize itself is the
        // fallback for a stage without an entry.
        int pieces = paid == run.paid.end() ? now.pieces : paid->second;
        // In an unfinished run, a completed stage can't be won again. Once the run is over, all
        // stages count, because the next run can win them anew.
        if (!completed || run.Finished()) {
            cup.available_pieces += PaidToday(next, later, left);
            cup.available_billets += later.billets;
        }
        if (!completed) pieces = PaidToday(run, now, leftInRun);
        cup.reward_history.push_back({stage.stage, Contains(won, stage.stage), completed, pieces, now.billets});
    }
}

}  // namespace

std::string Cups::NameOf(int team) {
    // Team -1001 gives place 0 and -1015 gives 14. An id above -1001, such as the player's 0,
    // turns into a huge unsigned number and so gets an empty name.
    const size_t place = size_t(-team - 1001);
    return place < Teams.size() ? Teams[place] : "";
}

OnlineConfig Cups::RulesOf(const Work& work, const std::string& stage) {
    OnlineConfig rules = work.settings.matches.rules;
    rules.pions = int(SquadSize);
    // The first goal decides a knockout match. Any other stage name keeps the end condition from
    // the settings.
    if (stage == "quarter" || stage == "semi" || stage == "final") {
        rules.end_condition = "goals";
        rules.goals_to_win = 1;
        rules.match_duration = 600;
    }
    return rules;
}

Tournament Cups::Describe(Work& work, const std::string& account) {
    constexpr SentText Description = Sent("Content_ExhibitionDescription");
    Tournament cup{.id = Id,
                   .title = Title.french,
                   .description = Description.french,
                   .image_key = "UI/Tournaments/exhibition_champions",
                   .cpu_only = true,
                   .participants = int(CupRun::Teams),
                   .format = "knockout",
                   .playable = true,
                   .phase = "open",
                   .entry = {.type = "free"},
                   .scoring = {Match::MatchConfig().pointsPerWin, Match::MatchConfig().pointsPerDraw, 0, 0},
                   .title_key = Title.key,
                   .description_key = Description.key};
    const auto run = FindRun(work, account);
    if (run) DescribeRun(work, account, *run, cup);
    // Must follow DescribeRun, which sets the stage that these rules depend on.
    cup.rules = TournamentRules::Of(RulesOf(work, cup.stage));
    // Without a run, a temporary one stands in, so that the prizes can be shown before joining. It
    // isn't saved.
    DescribePrizes(work, run.value_or(CupRun::Begin(0, 0)), WonBy(work, account), MatchPay::LeftToday(work, account),
                   cup);
    return cup;
}

void Cups::Join(Work& work, const std::string& account) {
    // A finished run counts here too: only SetFormation with `restart` begins another.
    if (FindRun(work, account)) return;
    const Names won = WonBy(work, account);
    Save(work, account, Begin(work, 0, FirstSquad(Collections::Of(work, account)), Formations[0], won), won);
}

CupRun Cups::RunOf(Work& work, const std::string& account) {
    const auto run = FindRun(work, account);
    if (!run) throw Refusal{"not_joined"};
    return *run;
}

void Cups::SetFormation(Work& work, const std::string& account, const CupFormationCall& call) {
    CupRun run = RunOf(work, account);
    // The checks come before any change, so a refusal leaves the stored run as it was.
    if (call.restart && !run.Finished()) throw Refusal{"run_unfinished"};
    if (!IsSquadOf(Collections::Of(work, account), call.squad)) throw Refusal{"invalid_squad"};
    if (std::ranges::find(Formations, call.formation) == std::end(Formations)) throw Refusal{"invalid_formation"};
    const Names won = WonBy(work, account);
    if (call.restart) {
        run = Begin(work, run.index + 1, call.squad, call.formation, won);
    } else {
        run.squad = call.squad;
        run.formation = call.formation;
    }
    Save(work, account, run, won);
}

std::optional<Cups::Gain> Cups::Count(Work& work, const std::string& account, int goals, int against,
                                      const std::string& match) {
    const auto joined = FindRun(work, account);
    if (!joined) return {};
    CupRun run = *joined;
    Names won = WonBy(work, account);
    // Play changes the points, so they are read first; the difference is what this match brought.
    const int before = run.teams[0].points;
    // This is the stage just won, whereas run.stage has already moved on to where the player
    // stands now.
    const std::string stage = run.Play(goals, against);
    Gain gain{.stage = run.stage, .points = run.teams[0].points - before, .total = run.teams[0].points};
    if (!stage.empty()) {
        const Stage prize = PrizeOf(run, StageOf(work, stage));
        const Money money{.pieces = prize.pieces, .billets = prize.billets};
        // Read before the payment, so that the recorded amount follows from the limit as it stood
        // until then.
        int left = MatchPay::LeftToday(work, account);
        run.paid[stage] = PaidToday(run, prize, left);
        if (Contains(run.wonBefore, stage))
            gain.capped = MatchPay::EarnWithinLimit(work, account, money, "cup", match);
        else
            Wallets::Earn(work, account, money, "cup", match);
        if (!Contains(won, stage)) won.push_back(stage);
    }
    // Needed even when no stage was won, since Play has recorded the match in the run.
    Save(work, account, run, won);
    return gain;
}

OnlinePlayer Cups::OpponentOf(Work& work, const CupRun& run) {
    const int team = run.Opponent();
    const Stage& stage = StageOf(work, run.stage);
    // Depends on the team number alone, so a team keeps its formation: 1001 % 4 = 1 gives "2-1"
    // and 1004 % 4 = 0 gives "1-2". Each entry must parse, because the result is dereferenced
    // below.
    const std::string formation = Formations[size_t(-team) % std::size(Formations)];
    // Computer teams play without powers, so their cards promise none.
    const BotSquad squad{.id = "cup-team" + std::to_string(team), .games = stage.games, .powers = false};
    return {.cpu_roster = RosterOf(squad, *Match::Formation::TryParse(formation)),
            .user_id = squad.id,
            .username = NameOf(team),
            .team_id = team,
            .games = stage.games,
            .bot = true,
            .skill = stage.skill,
            .formation = formation};
}

}  // namespace Vorlane
