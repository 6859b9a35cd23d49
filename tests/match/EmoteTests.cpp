/*
 * Checks the rules for sending, finding, drawing, owning and choosing emotes. Time, chance and
 * ownership come in as plain arguments or lambdas, so each case is exact and needs no clock or
 * random generator. The ownership and remote frame hooks are static and outlive a test, so the
 * tests that set them clear them before they end. Null packs, null emotes and empty ids are mixed
 * into the data to show that they are skipped or never found.
 */
#include <gtest/gtest.h>

#include "match/AiEmotePackSelection.h"
#include "match/EmoteChannel.h"
#include "match/EmoteOwnership.h"

using namespace Vorlane;
using namespace Vorlane::Emotes;

static auto Emote(std::string id, EmoteMood moods = EmoteMood::Joie) {
    return std::make_shared<const EmoteDefinition>(EmoteDefinition{.id = std::move(id), .moods = moods});
}

static auto Pack(std::string id, std::vector<std::shared_ptr<const EmoteDefinition>> emotes = {}, bool free = false) {
    return std::make_shared<const EmotePack>(EmotePack{id, id, nullptr, free, std::move(emotes)});
}

TEST(EmoteChannel, LimitsEachSideByItsCooldown) {
    EmoteChannel channel;
    std::vector<EmoteMessage> delivered;
    channel.Delivered.Add([&](EmoteMessage m) { delivered.push_back(std::move(m)); });
    float remaining = 1;
    EXPECT_EQ(channel.CooldownProgress(0, 10), 1);
    EXPECT_TRUE(channel.TrySend(0, "salut", 10));
    EXPECT_FALSE(channel.Receive({0, "salut"}, 12.5));
    EXPECT_FALSE(channel.CanSend(0, 12.5, remaining));
    EXPECT_FLOAT_EQ(remaining, 0.5f);
    EXPECT_FLOAT_EQ(channel.CooldownProgress(0, 11.5), 0.5f);
    EXPECT_TRUE(channel.Receive({1, "bravo"}, 12.5));
    EXPECT_TRUE(channel.TrySend(0, "encore", 13));
    // At 99 s no cooldown is left, so these two refusals can only come from the empty id and from
    // a slot other than 0 and 1.
    EXPECT_FALSE(channel.TrySend(0, "", 99));
    EXPECT_FALSE(channel.TrySend(2, "salut", 99));
    EXPECT_EQ(delivered, (std::vector<EmoteMessage>{{0, "salut"}, {1, "bravo"}, {0, "encore"}}));
    EXPECT_EQ(delivered[1].ToText(), "Emote[slot=1, id=bravo]");
}

TEST(EmoteChannel, AQuotaLastsForTheMatch) {
    EmoteChannel channel({.cooldownSeconds = 3, .maxPerMatch = 2});
    float remaining = 1;
    EXPECT_TRUE(channel.TrySend(0, "a", 0) && channel.TrySend(0, "a", 5));
    EXPECT_FALSE(channel.CanSend(0, 100, remaining));
    // No time remains to wait: the refusal at 100 s comes from the quota of two, not from the
    // cooldown.
    EXPECT_EQ(remaining, 0);
    channel.Reset();
    // The last message was also sent at 5 s, so this passes only if Reset clears the cooldown as
    // well as the count.
    EXPECT_TRUE(channel.TrySend(0, "a", 5));
}

TEST(EmoteCatalog, FindsTheFirstEmoteOfAnId) {
    EmoteCatalog catalog;
    catalog.packs = {Pack("un", {Emote("a"), nullptr, Emote("")}), nullptr, Pack("deux", {Emote("a"), Emote("b")})};
    // Nulls are dropped, but the empty id and the second "a" still count: two emotes from the
    // first pack and two from the last.
    EXPECT_EQ(catalog.AllEmotes().size(), 4u);
    ASSERT_TRUE(catalog.Find("a") && catalog.Find("b"));
    EXPECT_EQ(catalog.Find("a")->pack->id, "un");
    EXPECT_EQ(catalog.Find("b")->pack->id, "deux");
    EXPECT_FALSE(catalog.Find("") || catalog.Find("c"));
    catalog.packs = {Pack("trois", {Emote("c")})};
    catalog.Invalidate();
    EXPECT_TRUE(catalog.Find("c") && !catalog.Find("a"));
}

// Accents are folded and letters lowered. Each run of other characters becomes a single
// underscore, with none at either end, so a name made only of punctuation gives an empty id.
TEST(EmoteCatalog, MakesIdsFromNames) {
    for (auto [name, id] :
         {std::pair{"  Ça alors !  ", "ca_alors"}, {"Élan -- n° 2", "elan_n_2"}, {"!?", ""}, {"", ""}})
        EXPECT_EQ(EmoteIds::FromName(name), id);
}

TEST(EmoteDefinition, ShowsTheFrameOfTheMoment) {
    int pixels[8];  // only their addresses are used, as pictures
    EmoteDefinition emote;
    // An empty owner with a raw address makes a shared pointer that owns nothing, so no one tries
    // to delete an element of the array.
    for (int& p : pixels) emote.frames.emplace_back(std::shared_ptr<void>(), reinterpret_cast<Sprite*>(&p));
    auto frame = [&](float elapsed) { return reinterpret_cast<int*>(emote.FrameAt(elapsed).get()) - pixels; };
    EXPECT_EQ(frame(1), 4);
    // After 2 s the animation has wrapped round to its first frame. Without the loop it holds the
    // last one, 7, and a rate of zero holds the first.
    EXPECT_EQ(frame(2), 0);
    emote.loop = false;
    EXPECT_EQ(frame(2), 7);
    emote.framesPerSecond = 0;
    EXPECT_EQ(frame(2), 0);

    emote.remotePackId = "distant";
    // Once a remote pack id is set, the emote's own frames are ignored, and there is no picture
    // until the hook supplies some.
    EXPECT_FALSE(emote.Icon() || emote.FrameAt(1));
    const auto downloaded = emote.frames;
    // The last two of eight frames are 6 and 7, so the icon, the first frame supplied, is number
    // 6.
    EmoteDefinition::RemoteFrames = [&](const EmoteDefinition&) { return EmoteDefinition::Frames(downloaded).last(2); };
    EXPECT_EQ(emote.Icon(), downloaded[6]);
    // The hook captures local variables by reference and must not outlive them.
    EmoteDefinition::RemoteFrames = nullptr;
}

TEST(EmoteOwnership, FallsBackToTheFreePack) {
    const auto free = Pack("emotepackfree", {}, true), bought = Pack("dragon");
    EXPECT_TRUE(EmoteOwnership::CanUse(free.get()) && EmoteOwnership::IsSelected(free.get()));
    EXPECT_FALSE(EmoteOwnership::Owns(bought.get()) || EmoteOwnership::Owns(nullptr));

    struct Everything : IEmoteOwnership {
        bool Owns(const EmotePack&) const override { return true; }
    };
    int changes = 0;
    EventOwner listener;
    EmoteOwnership::Changed.Add(&listener, [&] { ++changes; });
    const auto source = std::make_shared<Everything>();
    EmoteOwnership::SetSource(source);
    // Setting the same source again announces nothing, so the count stays at 1.
    EmoteOwnership::SetSource(source);
    EXPECT_EQ(changes, 1);
    source->Changed();
    EXPECT_EQ(changes, 2);
    // Owning a pack is not enough to use it: its resources must be ready too.
    EmoteOwnership::ResourcesReady = [&](const EmotePack& pack) { return &pack != bought.get(); };
    EXPECT_TRUE(EmoteOwnership::Owns(bought.get()) && !EmoteOwnership::CanUse(bought.get()));
    EmoteOwnership::SelectedPackId = [] { return "dragon"; };
    EXPECT_TRUE(EmoteOwnership::IsSelected(bought.get()) && !EmoteOwnership::IsSelected(free.get()));

    EmoteOwnership::SetSource(nullptr);
    EmoteOwnership::ResourcesReady = nullptr;
    EmoteOwnership::SelectedPackId = nullptr;
    source->Changed();
    // The third change is the removal of the source itself.
    EXPECT_EQ(changes, 3);  // the old source is disconnected
}

TEST(AiEmotes, ShowAPackThatThePlayerLacksNowAndThen) {
    const std::vector<AiEmotePackSelection::Pack> packs{Pack("a"), nullptr,      Pack("b"),
                                                        Pack(""),  Pack("neuf"), Pack("absent")};
    // The picker takes the last candidate, which shows where the list ends: "absent" is ruled out
    // by the first test and the empty id is never a candidate.
    auto choose = [&](float random, bool ownsAny) {
        return AiEmotePackSelection()
            .Choose(
                packs, [](auto& p) { return p.id != "absent"; }, [&](auto& p) { return ownsAny && p.id != "neuf"; },
                0.2f, [&] { return random; }, [](int count) { return count - 1; })
            ->id;
    };
    // Below the chance of 0.2 the choice is among packs the player lacks, here only "neuf". At
    // exactly 0.2 it is among the owned ones, "a" and "b". If none is owned, the pack comes from
    // the others whatever the draw.
    EXPECT_EQ(choose(0.19f, true), "neuf");
    EXPECT_EQ(choose(0.2f, true), "b");
    EXPECT_EQ(choose(0.9f, false), "neuf");
}

TEST(AiEmotes, KeepToOnePackAndPickByMood) {
    using enum EmoteMood;
    const std::vector<AiEmotePackSelection::Pack> packs{
        Pack("a", {Emote("rire", Joie | Moquerie), nullptr, Emote("pleurs", Tristesse), Emote("ha", Joie)})};
    const auto any = [](auto&) { return true; };
    const auto first = [](int) { return 0; };
    const auto last = [](int count) { return count - 1; };
    AiEmotePackSelection selection;
    EXPECT_FALSE(selection.TryPick(Joie, any, first));
    // A choice that finds nothing still counts as the choice for this match, so the next call is
    // refused even with good packs, until Reset.
    EXPECT_FALSE(selection.Choose(
        {}, any, any, 0, [] { return 0.0f; }, first));
    EXPECT_FALSE(selection.Choose(
        packs, any, any, 0, [] { return 0.0f; }, first))
        << "chosen for this match";
    selection.Reset();
    EXPECT_TRUE(selection.Choose(
        packs, any, any, 0, [] { return 0.0f; }, first));
    EXPECT_EQ(selection.TryPick(Joie, any, last), "ha");
    // Sharing one of the requested moods is enough: "rire" has Moquerie but not Tristesse.
    EXPECT_EQ(selection.TryPick(Moquerie | Tristesse, any, first), "rire");
    EXPECT_EQ(selection.TryPick(
                  Joie, [](auto& e) { return e.id != "rire"; }, first),
              "ha");
    // A mood that no emote of the pack has gives nothing, rather than some other emote.
    EXPECT_FALSE(selection.TryPick(Colere, any, first));
}
