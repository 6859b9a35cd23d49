/*
 * Plays the cup against the computer and the weekly league by phone requests, but enters the match
 * results straight into the server. A player has to join before results count, and each result can
 * move stages, ranks and prizes. The tests read the tournament and the wallet before and after to
 * see what was paid. Moving the clock `now` starts a new day for the cup's prize limit or ends the
 * league, whose prizes are then paid during later requests.
 */
#include <set>

#include "EconomyFixture.h"
#include "protocol/Social.h"
#include "protocol/Tournaments.h"
#include "server/Accounts.h"
#include "server/Cups.h"
#include "server/Leagues.h"
#include "server/TournamentMatches.h"

using namespace Vorlane;

namespace {

class TournamentTest : public EconomyTest {
protected:
    ServerOptions Options() override {
        ServerOptions options = EconomyTest::Options();
        options.file = file;
        return options;
    }
    /// From here on, the data survives a restart.
    void KeepInFile() {
        // Options() reads `file`, so it is set before the restart. Call this before creating
        // accounts, as the server then opens a new database.
        file = folder / "server.db";
        Restart();
    }
    // These two rely on the order of the list, the cup first and the league second. at() throws if
    // one is missing.
    static Tournament Cup(Phone& phone) { return phone.Ask<TournamentList>("tournaments_list").tournaments.at(0); }
    static Tournament League(Phone& phone) { return phone.Ask<TournamentList>("tournaments_list").tournaments.at(1); }
    static std::string Join(Phone& phone, const std::string& id) {
        // The error is empty on success, so several calls can be joined and compared in one check.
        return phone.Ask<TournamentReply>("tournament_join", TournamentCall{id}).error;
    }
    static std::string Set(Phone& phone, std::vector<std::string> squad, std::string formation, bool restart = false) {
        // With `restart` the call also begins a new run, which is refused while the current one is
        // unfinished.
        return phone
            .Ask<TournamentReply>("cpu_tournament_formation",
                                  CupFormationCall{Cups::Id, std::move(formation), std::move(squad), restart})
            .error;
    }
    void Play(const Phone& phone, int goals, int against) {
        // Each result uses the same match id "m", and each still counts.
        server->Do([&](Work& work) { Cups::Count(work, phone.id, goals, against, "m"); });
    }
    void PlayLeague(const Phone& phone, const std::string& id, int goals, int against) {
        server->Do([&](Work& work) { Leagues::Count(work, phone.id, id, goals, against); });
    }
    static Money MoneyOf(Phone& phone) {
        const auto wallet = phone.Ask<WalletState>("wallet_read");
        return {wallet.pieces, wallet.billets, wallet.jetons};
    }

    Files::Path file;
};

}  // namespace

/// The rules shown to players must be those that the matches use.
TEST_F(TournamentTest, CupsAndLeaguesUseTheMatchRules) {
    ServerOptions options = Options();
    OnlineConfig rules = options.settings.matches.rules;
    rules.match_duration = 240, rules.turn_duration = 9, rules.halves = 2, rules.shot_speed = 17, rules.fouls = false;
    rules.goal_eviction = false, rules.kingdom = "jengi", rules.max_rarity = "epic";
    rules.max_level = 40, rules.fixed_level = 3;
    options.settings.matches.rules = rules;
    // Built by hand, because Restart() would ask Options() again and lose the changed rules.
    server = std::make_unique<Server>(std::move(options));
    Phone phone = NewPhone();
    Join(phone, Cups::Id);
    Join(phone, League(phone).id);
    for (const Tournament& tournament : phone.Ask<TournamentList>("tournaments_list").tournaments) {
        OnlineConfig played;
        server->Do([&](Work& work) { played = TournamentMatches::Next(work, phone.id, tournament.id).config; });
        // The number of pions is the one rule that tournaments set for themselves, 4 in the cup
        // and 5 in the league. Everything else has to arrive unchanged.
        rules.pions = tournament.cpu_only ? 4 : 5;
        EXPECT_EQ(ToJson(played), ToJson(rules)) << tournament.id;
        EXPECT_EQ(ToJson(tournament.rules), ToJson(TournamentRules::Of(played))) << tournament.id;
    }
}

// A run has six matches: three in the group, then quarter-final, semi-final and final. The first
// title pays 1000 pieces and 60 billets in all; later runs pay at most 250 pieces and no billets,
// within a daily limit.
TEST_F(TournamentTest, ACupIsWonStageByStageAndPaidOnce) {
    Phone phone = NewPhone();
    EXPECT_FALSE(Cup(phone).joined);
    EXPECT_EQ(Cup(phone).total_pieces, 1000);
    EXPECT_EQ(Join(phone, Cups::Id) + Join(phone, Cups::Id), "");
    EXPECT_EQ(Cup(phone).squad.size(), 4u);
    EXPECT_FALSE(Cup(phone).opponent_name.empty());

    server->Do([&](Work& work) {
        const TournamentMatch match = TournamentMatches::Next(work, phone.id, Cups::Id);
        ASSERT_TRUE(match.opponent && match.opponent->cpu_roster);
        std::set<std::string> cards;
        for (const OnlineCpuPlayer& player : *match.opponent->cpu_roster) {
            cards.insert(player.id);
            EXPECT_EQ(CollectionCatalog::FindPlayer(player.id)->power, Match::PowerId::None);  // they can't use powers
        }
        EXPECT_EQ(cards.size(), 4u);
        EXPECT_EQ(match.config.pions, 4);
    });

    const Money before = MoneyOf(phone);
    // Three wins finish the group, whose prize of 100 pieces is paid at once and not only at the
    // end of the run.
    for (int match = 0; match < 3; ++match) Play(phone, 2, 0);
    Tournament cup = Cup(phone);
    EXPECT_EQ(cup.stage, "quarter");
    EXPECT_TRUE(cup.standings[0].mine);
    EXPECT_EQ(cup.bracket.size(), 8u);
    EXPECT_EQ(MoneyOf(phone).pieces - before.pieces, 100);
    EXPECT_EQ(Set(phone, cup.squad, "1-2", true), "run_unfinished");
    for (int match = 0; match < 3; ++match) Play(phone, 1, 0);
    cup = Cup(phone);
    EXPECT_EQ(cup.stage, "champion");
    EXPECT_EQ(cup.available_pieces, 250);
    EXPECT_EQ(cup.reward_history[3].pieces, 500);
    ASSERT_EQ(cup.bracket_rounds.size(), 4u);
    // Team 0 is the player's own, here as the winner in the last round.
    EXPECT_EQ(cup.bracket_rounds[3].teams[0].id, 0);
    EXPECT_EQ(MoneyOf(phone).pieces - before.pieces, 1000);
    EXPECT_EQ(MoneyOf(phone).billets - before.billets, 60);

    EXPECT_EQ(Set(phone, cup.squad, "1-2", true), "");
    EXPECT_EQ(Cup(phone).run_index, 1);
    EXPECT_EQ(Cup(phone).available_pieces, 250);
    for (int match = 0; match < 6; ++match) Play(phone, 1, 0);
    EXPECT_EQ(MoneyOf(phone).pieces - before.pieces, 1250);
    EXPECT_EQ(MoneyOf(phone).billets - before.billets, 60);
    // Run 1 has used 250 of the 600 pieces a day. Run 2 takes another 250, run 3 the remaining 100
    // and run 4 nothing, which makes 1000 + 600 = 1600 with the first title.
    for (int run = 2; run < 5; ++run) {
        EXPECT_EQ(Set(phone, cup.squad, "1-2", true), "");
        // Read before the matches, since the offer is for the run as a whole and has to equal both
        // what is paid and what the history shows.
        const int promised = Cup(phone).available_pieces, earlier = MoneyOf(phone).pieces;
        for (int match = 0; match < 6; ++match) Play(phone, 1, 0);
        EXPECT_EQ(MoneyOf(phone).pieces - earlier, promised);
        int shown = 0;
        for (const StageReward& reward : Cup(phone).reward_history) shown += reward.pieces;
        EXPECT_EQ(shown, promised);
    }
    EXPECT_EQ(MoneyOf(phone).pieces - before.pieces, 1600) << "repeated prizes count for the day's limit of 600";
    EXPECT_EQ(Cup(phone).available_pieces, 0);
    EXPECT_EQ(Set(phone, cup.squad, "1-2", true), "");
    // With the limit used up, a lost run must not show prizes that it never offered.
    for (int match = 0; match < 6; ++match) Play(phone, 0, 9);
    for (const StageReward& reward : Cup(phone).reward_history) EXPECT_EQ(reward.pieces, 0) << reward.stage;
    now += GameDay::Seconds;
    SignIn(phone);
    EXPECT_EQ(Cup(phone).available_pieces, 250);
    for (int run = 0; run < 3; ++run) {
        EXPECT_EQ(Set(phone, cup.squad, "1-2", true), "");
        // Two full runs use 500 of the new day's 600 pieces. In the third, the group and the
        // quarter-final take 63 of the last 100, which leaves 37 for the semi-final.
        for (int match = 0; match < (run < 2 ? 6 : 4); ++match) Play(phone, 1, 0);
    }
    const auto promised = Cup(phone).reward_history;
    EXPECT_EQ(promised[2].pieces, 37) << "the rest of the day's limit";
    // Losing the semi-final ends the run, but the prizes shown for its stages have to stay as they
    // were.
    Play(phone, 0, 1);
    for (size_t i = 0; i < 4; ++i) EXPECT_EQ(Cup(phone).reward_history[i].pieces, promised[i].pieces) << i;
    EXPECT_EQ(BrokenLedgers(), 0);
}

TEST_F(TournamentTest, TheCupIsPlayedToTheEndAfterADefeat) {
    // The player goes out in the group, in the quarter-final and in the final. All six results are
    // entered each time, so those after a defeat must do no harm.
    for (int won : {0, 3, 5}) {
        Phone phone = NewPhone();
        Join(phone, Cups::Id);
        for (int match = 0; match < won; ++match) Play(phone, 9, 0);
        for (int match = won; match < 6; ++match) Play(phone, 0, 9);
        const Tournament cup = Cup(phone);
        EXPECT_EQ(cup.stage, "eliminated");
        ASSERT_EQ(cup.bracket_rounds.size(), 4u);
        // The other teams play on without the player, so the last round has a winner, and it isn't
        // team 0.
        EXPECT_NE(cup.bracket_rounds[3].teams.at(0).id, 0);
        // The group's prize takes three wins and the semi-final's five, so a run with three wins
        // completes the first but not the third.
        EXPECT_EQ(cup.reward_history[0].completed, won >= 3);
        EXPECT_EQ(cup.reward_history[2].completed, won == 5);
    }
}

/// Otherwise the match could never end.
TEST_F(TournamentTest, AMatchOfADamagedCupStillCounts) {
    Phone phone = NewPhone();
    Join(phone, Cups::Id);
    server->Do([&](Work& work) {
        // A lone brace can't be parsed as JSON. Count() has to answer false instead of throwing,
        // and joining again then replaces the unreadable run.
        work.store.Run("UPDATE cups SET run = '{'");
        EXPECT_FALSE(TournamentMatches::Count(work, phone.id, Cups::Id, {"m", 1, 0}));
    });
    EXPECT_EQ(Join(phone, Cups::Id), "");
    EXPECT_TRUE(Cup(phone).joined);
}

TEST_F(TournamentTest, ACupSquadHasFourDifferentOwnedCards) {
    Phone phone = NewPhone();
    EXPECT_EQ(Set(phone, {}, "1-2"), "not_joined");
    Join(phone, Cups::Id);
    const auto five = *phone.Ask<CollectionReply>("collection_read").squad;
    // The account's usual squad has five cards; without its last one it fits the cup.
    const std::vector<std::string> four(five.begin(), five.end() - 1);
    EXPECT_EQ(Set(phone, four, "3-0"), "");
    EXPECT_EQ(Cup(phone).formation, "3-0");
    // The accepted formations add up to three, one less than the squad's four cards; this one adds
    // up to four.
    EXPECT_EQ(Set(phone, four, "2-2"), "invalid_formation");
    using Squad = std::vector<std::string>;
    // In turn: too many cards, the first two swapped, one card twice, and one the player doesn't
    // own. The second shows that the first place isn't open to every card.
    const Squad wrong[] = {five, Squad{four[1], four[0], four[2], four[3]}, Squad{four[0], four[1], four[1], four[2]},
                           Squad{four[0], four[1], four[2], "player_jengi"}};
    for (const Squad& squad : wrong) EXPECT_EQ(Set(phone, squad, "1-2"), "invalid_squad");
}

TEST_F(TournamentTest, ALeagueEndsOnMondayAndPaysOnce) {
    Phone first = NewPhone(), second = NewPhone(), idle = NewPhone();  // the test's clock starts on a Saturday
    const std::string id = League(first).id;
    EXPECT_EQ(id, "ligue_2026_11");
    for (Phone* phone : {&first, &second, &idle}) EXPECT_EQ(Join(*phone, id), "");
    EXPECT_EQ(Join(first, "ligue_2026_10"), "closed");
    // Only ten matches count, so twelve wins give 10 × 3 = 30 points. The draw below gives one
    // point, and a player without matches has rank 0.
    for (int match = 0; match < 12; ++match) PlayLeague(second, id, 1, 0);
    PlayLeague(first, id, 1, 1);
    EXPECT_EQ(League(second).points, 30);
    EXPECT_EQ(League(second).matches, 10);
    EXPECT_EQ(League(first).rank, 2);
    EXPECT_EQ(League(idle).rank, 0);
    const auto refusal = [&](const Phone& phone) {
        std::string error;
        server->Do([&](Work& work) {
            // The refusal is caught inside the work, so it reaches the test as text and doesn't
            // leave Do() as an exception.
            try {
                Leagues::Admit(work, phone.id, id);
            } catch (const Refusal& refused) {
                error = refused.error;
            }
        });
        return error;
    };
    // The first player has matches left and adds nothing to the text, so the error comes from the
    // second alone.
    EXPECT_EQ(refusal(first) + refusal(second), "no_matches_left");

    const Money before = MoneyOf(first);
    // The league is over at the very second of its end, not one later.
    now = double(League(first).end);
    // The second visit has to find the same balance and still a single notice, or the prize was
    // paid twice.
    for (int visit = 0; visit < 2; ++visit) {
        SignIn(first);
        EXPECT_EQ(MoneyOf(first).pieces - before.pieces, 600);
        EXPECT_EQ(MoneyOf(first).billets - before.billets, 30);
        const auto notices = first.Ask<NoticeList>("notices_list").notices;
        ASSERT_EQ(notices.size(), 1u);
        EXPECT_EQ(
            notices[0].content,
            R"({"title":"Ligue de la semaine","rank":2,"billets":30,"pieces":600,"title_key":"Content_LeagueTitle"})");
        now += GameDay::Seconds;  // the next clean-up is due
    }
    SignIn(first);
    SignIn(idle);
    EXPECT_TRUE(idle.Ask<NoticeList>("notices_list").notices.empty());
    EXPECT_EQ(refusal(first), "closed");
    EXPECT_EQ(League(first).id, "ligue_2026_12");
    EXPECT_FALSE(League(first).joined);
}

/// Prizes are paid in batches, and each only once, even if the server restarts in between.
TEST_F(TournamentTest, LeaguePrizesArePaidInBatches) {
    KeepInFile();
    Phone phone = NewPhone();
    const Tournament league = League(phone);
    constexpr int Players = 130;
    server->Do([&](Work& work) {
        for (int i = 0; i < Players; ++i) {
            const std::string account = CreateAccount(work);
            Leagues::Join(work, account, league.id);
            // Accounts get one to ten wins, so thirteen share each score. The distinct ranks
            // checked below show that ties are broken too.
            for (int match = 0; match <= i % 10; ++match) Leagues::Count(work, account, league.id, 1, 0);
        }
    });
    EXPECT_EQ(League(phone).participants, Players);

    const auto notified = [&] { return Stored<int>("SELECT count(*) FROM notices WHERE code = 110"); };
    now = double(league.end);
    SignIn(phone);
    EXPECT_EQ(notified(), 50);
    // This entry in the new league is the one that remains when those of the finished league are
    // deleted.
    EXPECT_EQ(Join(phone, League(phone).id), "");
    for (int call = 0; call < 10; ++call) {
        Restart();
        // The join is meant to fail. Payments that fall due with a request must be kept even if
        // the request itself is refused, and ten calls are more than the 80 remaining accounts
        // need.
        phone.Try("tournament_join", TournamentCall{"refused"});
        now += 1;
    }
    EXPECT_EQ(notified(), Players);
    EXPECT_EQ(Stored<int>("SELECT count(DISTINCT content ->> '$.rank') FROM notices WHERE code = 110"), Players);
    // Rank 1 gets 1000 pieces, ranks 2 and 3 get 600, 4 to 10 get 300 and 11 to 50 get 100, 8300
    // in all. The other 80 get only a notice.
    EXPECT_EQ(Stored<int>("SELECT sum(pieces) FROM ledger WHERE why = 'league'"), 1000 + 2 * 600 + 7 * 300 + 40 * 100);
    EXPECT_EQ(Stored<int>("SELECT count(*) FROM league_entries"), 1);  // entries of finished leagues are deleted

    // By this clock the league is running again, but its prizes are paid. Letting anyone back in
    // could make it pay a second time.
    now = double(league.end) - 60;  // the server's clock is set back
    SignIn(phone);
    EXPECT_EQ(Join(phone, league.id), "closed");
}
