/*
 * Checks how two copies of one player's profile become one, first field by field and then through
 * whole phones. The TutorialProgress and ProfileMerge tests build their data by hand and pass
 * Merge a baseline, this phone's copy and the other phone's. The ProfileSync tests let SavePhone
 * objects exchange saves through a shared Cloud, with lost answers, a restart, a restored server
 * and account changes in between. The expected totals are chosen so that a game counted twice or
 * dropped changes the number.
 */
#include "save/ProfileMerge.h"

#include "SaveFixture.h"

using namespace Vorlane;

namespace {

// Each call builds a new profile with the same content, so two calls give equal but independent
// copies, as if two phones held one save.
ProfileData Veteran() {
    ProfileData profile;
    profile.nickname = "Zoé";
    profile.ChooseTeam(3);
    profile.stats.NbrWin = profile.stats.NbrPlayerGames = 5;
    profile.squad.AddXp(7, 50);
    profile.AddToHistory({3, 1, 4, 0});
    return profile;
}

// Keeps the stored order, so a test can compare both which matches survived and how they are
// arranged.
std::vector<int> Opponents(const ProfileData& profile) {
    std::vector<int> ids;
    for (const MatchData& match : profile.Historiquerencontres) ids.push_back(match.team2Id);
    return ids;
}

}  // namespace

TEST(TutorialProgress, CountsLessonsOfEveryVersion) {
    // In version 1 the step counts lessons done in order, so step 5 means lessons 0 to 4. MarkSeen
    // turns them into one bit each, 0x1F, and adds bit 9, 0x200, which gives 0x21F.
    TutorialProgress old{.version = 1, .step = 5};
    EXPECT_TRUE(old.HasSeen(4));
    EXPECT_FALSE(old.HasSeen(5));
    old.MarkSeen(9);
    EXPECT_EQ(old, (TutorialProgress{.version = 2, .step = 9, .lessonsSeen = 0x21F}));
    // Lesson 30 gets no bit and stays unseen until the tutorial is marked as skipped.
    old.MarkSeen(30);
    EXPECT_EQ(old.lessonsSeen, 0x21F);
    EXPECT_FALSE(old.HasSeen(30));
    old.skipped = true;
    EXPECT_TRUE(old.HasSeen(30));
}

TEST(TutorialProgress, IsCompleteWhenTwoPhonesSawOneHalfEach) {
    ProfileData left, right;
    // Bits 0 to 9 on one phone and 10 to 19 on the other: neither has finished, but the union
    // covers 20 lessons.
    left.tutorial.lessonsSeen = 0x3FF, right.tutorial.lessonsSeen = 0xFFC00;
    EXPECT_TRUE(Merge(nullptr, left, right).tutorial.completed);
}

TEST(ProfileMerge, MergesEachFieldByItsRule) {
    const ProfileData base = Veteran();
    ProfileData here = base, there = base;
    // Counters add each phone's gain to the baseline: games become 5 + 2 + 1 = 8, and the XP of id
    // 7 becomes 50 + 10 + 20 = 80.
    here.stats.NbrWin += 2, here.stats.NbrPlayerGames += 2;
    there.stats.NbrLose += 1, there.stats.NbrPlayerGames += 1;
    here.squad.AddXp(7, 10), there.squad.AddXp(7, 20), there.squad.AddXp(8, 5);
    here.AddToHistory({3, 2, 11, 0}), there.AddToHistory({3, 0, 12, 1});
    here.nickname = "Here", there.nickname = "There";
    there.ChooseTeam(9);
    // The version 1 progress stands for bits 0 to 4, which is 31. Together with bit 6 from the
    // other phone, 64, this makes 95.
    here.tutorial = {.version = 1, .step = 5, .lessonsSeen = 0};
    there.tutorial = {.version = 2, .step = 2, .lessonsSeen = 64, .completed = true};

    const ProfileData merged = Merge(&base, here, there);
    EXPECT_EQ(merged.stats.NbrWin, 7);
    EXPECT_EQ(merged.stats.NbrLose, 1);
    EXPECT_EQ(merged.stats.NbrPlayerGames, 8);
    EXPECT_EQ(merged.squad.GetXp(7), 80);
    EXPECT_EQ(merged.squad.GetXp(8), 5);
    // The match from the baseline appears once, then come the other phone's new match and this
    // phone's.
    EXPECT_EQ(Opponents(merged), (std::vector{4, 12, 11}));
    EXPECT_EQ(merged.nickname, "Here");  // changed on both phones: this phone wins
    EXPECT_EQ(merged.idEquipe, 9);       // changed on one phone only
    EXPECT_EQ(merged.stats.idEquipe, 9);
    EXPECT_EQ(merged.tutorial.lessonsSeen, 95);
    EXPECT_TRUE(merged.tutorial.completed);
}

TEST(ProfileMerge, CountsNothingTwiceWithoutABaseline) {
    ProfileData here = Veteran(), there = Veteran();
    // Without a baseline, shared games can't be told from new ones, so 5 and 9 games must give 9
    // and not 14.
    there.stats.NbrWin = there.stats.NbrPlayerGames = 9;
    there.AddToHistory({3, 2, 11, 0});
    ProfileData merged = Merge(nullptr, here, there);
    EXPECT_EQ(merged, there);

    const ProfileData nobody;  // a phone without a profile
    EXPECT_EQ(Merge(nullptr, nobody, there), there);
    EXPECT_EQ(Merge(nullptr, there, nobody), there);
}

TEST(ProfileMerge, MergesHistoriesWithoutSharedMatches) {
    ProfileData base, here, there;
    for (int opponent = 1; opponent <= 10; ++opponent) base.AddToHistory({3, 0, opponent, 0});
    here = there = base;
    for (int opponent = 21; opponent <= 23; ++opponent) here.AddToHistory({3, 0, opponent, 0});
    for (int opponent = 31; opponent <= 42; ++opponent) there.AddToHistory({3, 0, opponent, 0});
    // The merged list has ten entries. This phone's three new matches stand at the end, which
    // leaves room for the last seven of the other phone's twelve.
    EXPECT_EQ(Opponents(Merge(&base, here, there)), (std::vector{36, 37, 38, 39, 40, 41, 42, 21, 22, 23}));
}

TEST(ProfileSync, AddsUpWhatTwoPhonesPlayedOffline) {
    for (bool firstFirst : {true, false}) {
        Cloud cloud;
        SavePhone first, second;
        Begin(first);
        first.Sync(cloud);
        second.Sync(cloud);
        first.Play(1, 5), first.Play(2, 6);
        second.Play(3, 7);
        // Whoever syncs first uploads before the other phone's games are in the cloud, so both
        // need a second turn to end up equal.
        for (SavePhone* phone : {firstFirst ? &first : &second, firstFirst ? &second : &first, &first, &second})
            phone->Sync(cloud);
        EXPECT_EQ(first.Profile(), second.Profile());
        EXPECT_EQ(first.Profile().stats.NbrPlayerGames, 3);
        EXPECT_EQ(first.Profile().stats.NbrGoalsScored, 6);
        EXPECT_EQ(first.Profile().squad.GetXp(7), 100);
        EXPECT_EQ(first.Profile().Historiquerencontres.size(), 3u);
    }
}

TEST(ProfileSync, CountsASaveOnceWhenItsAnswerWasLost) {
    Cloud cloud;
    SavePhone first, second;
    Begin(first);
    first.Sync(cloud);
    second.Sync(cloud);
    first.Play(1, 5);
    // The cloud now holds this game, but the phone doesn't know it. Adding it again as a new one
    // would give 4 games at the end instead of 3.
    first.Sync(cloud, SavePhone::Lost);
    second.Play(1, 6);
    second.Sync(cloud);  // includes the upload whose answer the first phone never got
    first.Play(1, 7);
    // What is known about the unconfirmed upload must survive on disk, because the restart
    // replaces the PlayerSave.
    first.Restart();
    first.Sync(cloud, SavePhone::Lost);
    first.Sync(cloud);
    second.Sync(cloud);
    EXPECT_EQ(first.Profile().stats.NbrPlayerGames, 3);
    EXPECT_EQ(first.Profile(), second.Profile());
    EXPECT_FALSE(first.save->Unsent());
}

TEST(ProfileSync, RestoresWhatTheServerLost) {
    for (bool wholly : {true, false}) {
        Cloud cloud;
        SavePhone phone;
        Begin(phone);
        phone.Play(1, 5);
        phone.Sync(cloud);
        const auto old = cloud.copy;
        phone.Play(1, 6), phone.Play(1, 7);
        phone.Sync(cloud);
        cloud.copy = wholly ? std::nullopt : old;  // the server was restored from an old backup
        // The phone's last sync had 3 games, while the old copy has 1. Treating the missing two as
        // a change made elsewhere would leave 1 + 1 = 2 games instead of 4.
        phone.Play(1, 8);
        phone.Sync(cloud);
        ASSERT_TRUE(cloud.copy);
        EXPECT_EQ(phone.Profile().stats.NbrPlayerGames, 4);
        EXPECT_EQ(cloud.copy->stats.NbrPlayerGames, 4);
        EXPECT_EQ(cloud.copy->Historiquerencontres.size(), 4u);
    }
}

TEST(ProfileSync, SendsProgressOfBeforeTheSignOut) {
    Cloud cloud;
    SavePhone first, second;
    Begin(first);
    first.Sync(cloud);
    second.Sync(cloud);
    first.Play(1, 5);
    // The game against 5 hasn't been uploaded yet. It has to outlast the sign-out and another
    // account's turn, then be merged with what the second phone sent meanwhile.
    first.save->ForgetAccount();
    first.save->SwitchToAccount("ben");
    second.Play(1, 6);
    second.Sync(cloud);
    first.save->SwitchToAccount("anna");
    first.Sync(cloud);
    EXPECT_EQ(first.Profile().stats.NbrPlayerGames, 2);
}
