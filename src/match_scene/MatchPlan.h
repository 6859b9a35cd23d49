#pragma once
// Everything that defines the next match, in one record. The caller fills it and passes it to `Matches::Start`; later
// it is read from `Matches::Plan`. match_setup/PlayerSides.h fills a side with the player's own squad, photo and
// cosmetics, or with a club's players.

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

/// Which interface the match gets: everything, only what a drill needs, or none (the laboratory).
enum class Displays { All, Drill, None };

/// One side of the match. Slot 0 starts on the left.
struct Side {
    int teamId = 0;
    std::string club, player;              // where only one name fits, the player's is shown
    std::shared_ptr<Sprite> crest, photo;  // null: the team's default crest; no photo
    /// Returns players for these places, the keeper's first. If it is empty or returns none, players are generated.
    std::function<std::optional<MatchLineup>(std::span<const PionSlotRequest>)> squad;
    std::optional<Formation> formation;   // none: a random one at each start
    EquippedSet worn;                     // only slot 0's stadium is used
    std::vector<std::string> emotePacks;  // the emotes it may send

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
    std::string cup;  // the cup's stage; empty outside a cup
    std::array<Half, 2> sides;
};

/// How well the computer plays its side.
struct ComputerStrength {
    /// `skill` runs from 0, which a beginner can beat, to 1.
    static ComputerStrength OfSkill(float skill);

    float skill = 0.7f;                        // from 0.6 it compares more possible shots
    float aimNoiseDegrees = 5;                 // to either side
    float minPower = 0.12f, maxPower = 0.95f;  // of its shots
};

struct MatchPlan {
    std::array<Side, 2> sides;
    int localSlot = 0;  // the side that plays on this phone
    OpponentKind opponent = OpponentKind::Ai;
    ComputerStrength computer;  // by default beatable, but not passive
    MatchConfig rules{.fairFinalPossessions = true};
    std::string mode = "ai";                              // name in reports
    bool explained = false;                               // a new player gets lessons during the match
    std::function<void(const MatchOutcome&)> saveResult;  // in the player's profile; empty: it doesn't count there
    std::optional<Poster> poster;                         // none: a plain curtain
    Destination back;
    std::shared_ptr<MatchLead> lead;  // null: a plain MatchLead
    std::string scene = "MatchSandbox";
    Displays displays = Displays::All;
    /// Begins the next match when the player wants to play again. Empty: the same plan once more.
    std::function<void()> playAgain;

    /// The part of the plan that the rules need.
    MatchContext Context() const;
};

}  // namespace Vorlane::Match::Runtime
