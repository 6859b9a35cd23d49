// The emote button, its list and the speech bubbles.

#include "match_hud/EmoteHud.h"

#include "engine/Preferences.h"
#include "engine/Time.h"
#include "match/EmoteOwnership.h"
#include "match_hud/EmoteBubble.h"
#include "match_scene/MatchFixture.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane::Match::Runtime {
namespace {

using namespace Emotes;

// Makes a pack whose emotes have nothing but an id, which is enough to list and send them.
std::shared_ptr<EmotePack> Pack(const char* id, bool free, std::initializer_list<const char*> emotes) {
    auto pack = std::make_shared<EmotePack>();
    pack->id = id;
    pack->freeByDefault = free;
    for (const char* emote : emotes) {
        auto definition = std::make_shared<EmoteDefinition>();
        definition->id = emote;
        pack->emotes.push_back(definition);
    }
    return pack;
}

class EmoteHudTest : public testing::Test {
protected:
    // Starts a fresh match, also in the middle of a test that goes through several cases. The
    // catalog is replaced before play starts, so that the list is made from these packs.
    void Open(const Phone::Setup& setup) {
        here.reset();  // must be destroyed before its world
        phone.reset();
        phone = std::make_unique<Phone>(setup);
        here.emplace(phone->world);
        auto catalog = std::make_shared<EmoteCatalog>();
        catalog->packs = {Pack("dear", false, {"wink"}), Pack("emotepackfree", true, {"smile", "frown"}),
                          Pack("spare", true, {"yawn"})};
        hud = EmoteHud::Ensure(phone->Runner());
        hud->catalog = catalog;
        phone->StartPlay();
        phone->Step();
    }
    static SceneObject* Find(const std::string& name) {
        // Inactive objects are included, since a closed list must be found as well.
        for (Rect* rect : Scenes::FindAll<Rect>(Include::Inactive))
            if (rect->Object().name == name) return &rect->Object();
        return nullptr;
    }
    bool Speaks(int slot) {
        // Gives the bubble a few frames to appear or vanish before it is looked at.
        phone->Run(0.1f);
        // Takes the bubbles in scene order, so the first has to be side 0's and the second side
        // 1's.
        return Scenes::FindAll<EmoteBubble>(Include::Inactive)[size_t(slot)]->Object().Active();
    }
    void Tap(const char* name) {
        Find(name)->Get<Button>()->Click();
        // Waits for the list to open or close, so that the next tap or check finds it settled.
        phone->Run(0.25f);
    }

    std::unique_ptr<Phone> phone;
    // Declared after `phone`, so it is also destroyed before it when the test ends.
    std::optional<World::Use> here;
    Ref<EmoteHud> hud;
};

TEST_F(EmoteHudTest, ListsTheChosenPackFirstThenWhatIsLocked) {
    Open({});
    std::vector<std::string> names;
    for (SceneObject* cell : Find("Emote smile")->Parent()->Children()) names.push_back(cell->name);
    // "emotepackfree" comes first although "dear" precedes it in the catalog. The locked "wink"
    // follows to tempt the player, while "yawn" is missing, as its pack is free but not the chosen
    // one.
    EXPECT_EQ(names, (std::vector<std::string>{"Emote smile", "Emote frown", "Emote wink"}));

    std::string wanted;
    hud->LockedEmoteSelected.Add([&](const EmotePack& pack) { wanted = pack.id; });
    Tap("Bouton Emote");
    Tap("Emote wink");
    EXPECT_EQ(wanted, "dear");
    // Tapping a locked emote only reports its pack; nothing is said.
    EXPECT_FALSE(Speaks(0));
}

TEST_F(EmoteHudTest, SendsForTheSideAtThisPhoneAndRests) {
    struct Case {
        OpponentKind opponent;
        int local, turn, speaker;
    };
    // Against the computer or a remote player the speaker is the local side, whoever's turn it is:
    // side 1 speaks in the second case during side 0's turn. With two players on one phone, it is
    // the side whose turn it is.
    for (auto [opponent, local, turn, speaker] : {Case{OpponentKind::Ai, 0, 0, 0}, Case{OpponentKind::Remote, 1, 0, 1},
                                                  Case{OpponentKind::LocalHotSeat, 0, 1, 1}}) {
        Open({.opponent = opponent, .localSlot = local});
        phone->GiveTurnTo(turn);
        Tap("Bouton Emote");
        EXPECT_TRUE(Find("Liste des emotes")->Active());
        Tap("Emote smile");
        EXPECT_FALSE(Find("Liste des emotes")->Active());
        EXPECT_TRUE(Speaks(speaker));
        EXPECT_FALSE(Speaks(1 - speaker));
        // The button rests after sending, and must work again by the time the bubble has gone.
        EXPECT_FALSE(Find("Bouton Emote")->Get<Button>()->Interactable());
        phone->Run(3);
        EXPECT_FALSE(Speaks(speaker));
        EXPECT_TRUE(Find("Bouton Emote")->Get<Button>()->Interactable());
    }
}

TEST_F(EmoteHudTest, TheOpponentCanBeSilenced) {
    for (bool heard : {true, false}) {
        // Set before the match is opened, so that it already holds when the HUD is created.
        Preferences::Set(UiExperiencePreferences::OpponentEmotesKey, int(heard));
        Open({.opponent = OpponentKind::Remote});
        EmoteChannel& channel = phone->Runner().Emotes();
        // An id that no pack contains is ignored without a bubble.
        channel.Receive({1, "unheard of"}, Time::RealNow());
        EXPECT_FALSE(Speaks(1));
        phone->Run(4);
        channel.Receive({1, "wink"}, Time::RealNow());
        EXPECT_EQ(Speaks(1), heard);
        // The setting silences only the opponent, so the local side's bubble shows in both rounds.
        channel.Receive({0, "smile"}, Time::RealNow());
        EXPECT_TRUE(Speaks(0));
    }
    // Removes the key, so that the last value, which silences the opponent, doesn't reach other
    // tests.
    Preferences::Remove(UiExperiencePreferences::OpponentEmotesKey);
}

TEST_F(EmoteHudTest, ClosesWithTheMatch) {
    Open({});
    Tap("Bouton Emote");
    // Ends the match with the list still open: it has to close by itself, and the button must not
    // open it again.
    phone->Rules().EndMatch();
    phone->Run(0.3f);
    EXPECT_FALSE(Find("Liste des emotes")->Active());
    EXPECT_FALSE(Find("Bouton Emote")->Get<Button>()->Interactable());
}

}  // namespace
}  // namespace Vorlane::Match::Runtime
