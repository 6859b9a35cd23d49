#pragma once
// Lets the computer show emotes like a player would: it cheers, sulks, mocks, greets back, thinks and grows impatient.
// It sends through the match's channel, so the same limits apply as for the player.

#include <array>
#include <memory>
#include <optional>
#include <string>

#include "engine/Component.h"
#include "match/AiEmotePackSelection.h"
#include "match/EmoteChannel.h"

namespace Vorlane::Match::Runtime {

class MatchRunner;

class AiEmoteReactions : public Component {
public:
    struct EventReaction {
        Emotes::EmoteMood moods = Emotes::EmoteMood::None;  // it shows an emote of any of them
        float chance = 0;                                   // 0 to 1
    };
    using Mood = Emotes::EmoteMood;

    // --- a scene may set these ---
    Ref<MatchRunner> runner;  // looked up when missing
    std::shared_ptr<const Emotes::EmoteCatalog> catalog;
    EventReaction onScores{Mood::Joie, 0.7f};
    EventReaction onConcedes{Mood::Tristesse | Mood::Colere, 0.5f};
    EventReaction onPlayerOwnGoal{Mood::Joie | Mood::Moquerie, 0.8f};
    EventReaction onOwnGoal{Mood::Tristesse | Mood::Colere | Mood::Surprise, 0.6f};
    EventReaction onWin{Mood::Joie | Mood::Victoire, 0.9f};
    EventReaction onLoss{Mood::Tristesse | Mood::Defaite, 0.9f};
    EventReaction onPlayerEmote{Mood::Joie | Mood::Salut, 0.35f};
    EventReaction onThinking{Mood::Reflexion, 0.3f};
    EventReaction onPlayerSlow{Mood::Impatience, 0.6f};
    float thinkingEmoteDelay = 0.25f;   // seconds, as all times here
    float thinkingExtraTime = 1.3f;     // so that it shoots after its emote
    float playerSlowAfterShare = 0.5f;  // of the turn
    float shortestReaction = 0.5f, longestReaction = 1.4f;
    float lockedEmoteShare = 0.2f;  // chance that it shows off a pack that the player doesn't own

    const std::string* SelectedPackId() const;  // null before one is chosen

private:
    /// The emote that is about to be shown.
    struct Pending {
        Mood moods = Mood::None;
        std::string emoteId;  // picked at the last moment when empty
        double at = -1;       // real time; -1 while nothing is planned
    };

    void OnStarted() override;
    void OnFrame() override;

    void ResetForMatch();
    void ChoosePack();
    void ReceiveEmote(const Emotes::EmoteMessage& message);
    void WatchScore();
    void WatchEnd();
    void WatchTurn();
    void ShowPending();
    void Consider(const EventReaction& reaction, bool override = false);
    void ThinkAloud();
    std::optional<std::string> Pick(Mood moods) const;
    bool Plays() const;
    int AiSlot() const;

    Pending pending;
    Emotes::AiEmotePackSelection packSelection;
    std::array<int, 2> lastScores{-1, -1};
    bool endHandled = false;
    int thinkingTurn = -1, slowTurn = -1;  // turns already dealt with
    int timedTurn = -1;
    float turnLength = 0;  // seconds at the start of this turn: the last turns are shorter
};

}  // namespace Vorlane::Match::Runtime
