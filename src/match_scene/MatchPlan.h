#pragma once
// What the next match is to be, in one record: whoever wants a match fills it, `Matches::Start` plays it, and everybody
// else reads it there. match_setup/PlayerSides.h fills a side with the player's own squad, photo and cosmetics, or with
// the people of a club.

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "match/MatchConfig.h"
#include "match/MatchContext.h"
#include "match_scene/MatchLead.h"
#include "protocol/Collection.h"
#include "ui/CollectibleCardView.h"

namespace Vorlane::Match::Runtime {

/// What stands around the pitch beside the score.
enum class Displays { All, Drill, None };

/// One side of the match. Slot 0 stands on the left.
struct Side {
    int teamId = 0;
    std::string club, player;              // the player's name comes first where there is room for one
    std::shared_ptr<Sprite> crest, photo;  // without them, what is known of the team
    /// Finds players for these places, the keeper's first. Empty, or without an answer: made-up people.
    std::function<std::optional<MatchLineup>(std::span<const PionSlotRequest>)> squad;
    std::optional<Formation> formation;   // none: another one each time
    EquippedSet worn;                     // the stadium is slot 0's
    std::vector<std::string> emotePacks;  // what it may say

    MatchLineup LineUp(std::span<const PionSlotRequest> pions) const;
};

/// What the curtain shows while the match loads.
struct Poster {
    struct Card {
        std::shared_ptr<Sprite> art;
        std::string name;
        int level = 0;
        std::optional<CollectibleCardView::Data> visual;
    };
    struct Half {
        std::string name, note;
        std::shared_ptr<Sprite> crest, division;
        std::vector<Card> squad;
    };

    std::string title, rules;
    std::string cup;  // its stage; empty: no cup is played for
    std::array<Half, 2> sides;
};

/// How well the computer plays its side.
struct ComputerStrength {
    /// From 0, whom somebody new can beat, to 1.
    static ComputerStrength OfSkill(float skill);

    float skill = 0.7f;                        // from 0.6 it looks further
    float aimNoiseDegrees = 5;                 // to either side
    float minPower = 0.12f, maxPower = 0.95f;  // of its shots
};

struct MatchPlan {
    std::array<Side, 2> sides;
    int localSlot = 0;  // the side at this phone
    OpponentKind opponent = OpponentKind::Ai;
    ComputerStrength computer;  // 5°: a match to win, but not asleep
    MatchConfig rules{.fairFinalPossessions = true};
    std::string mode = "ai";        // what reports call it
    bool explained = false;         // a new player is taught on the pitch
    bool countsForProfile = false;  // into the player's statistics and history
    std::optional<Poster> poster;   // none: a plain curtain
    WayBack back;
    std::shared_ptr<MatchLead> lead;  // null: the phone leads alone
    std::string scene = "MatchSandbox";
    Displays displays = Displays::All;

    /// What the rules know of it.
    MatchContext Context() const;
};

}  // namespace Vorlane::Match::Runtime
