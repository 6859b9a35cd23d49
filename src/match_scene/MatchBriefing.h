#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "ui/CollectibleCardView.h"

namespace Vorlane::Match::Runtime {

/// The poster that the curtain shows while a match loads: who meets whom, with which players, by which rules.
class MatchBriefing {
public:
    struct Card {
        std::shared_ptr<Sprite> art;
        std::string name;
        int level = 0;
        std::optional<CollectibleCardView::Data> visual;
    };
    struct Side {
        std::string name, note;
        std::shared_ptr<Sprite> crest, division;
        std::vector<Card> squad;
    };

    /// Squads stay as they are; divisions are cleared.
    static void Set(std::string title, int localSlot, std::string homeName, std::string homeNote,
                    std::shared_ptr<Sprite> homeCrest, std::string awayName, std::string awayNote,
                    std::shared_ptr<Sprite> awayCrest, std::string rules);
    static void SetSquads(std::vector<Card> home, std::vector<Card> away);
    static void SetDivisions(std::shared_ptr<Sprite> home, std::shared_ptr<Sprite> away);
    static void Clear();

    static bool Ready() { return ready; }
    static const std::string& Title() { return title; }
    static const std::string& Rules() { return rules; }
    static int LocalSlot() { return localSlot; }
    static const Side& Of(int slot) { return sides[slot == 0 ? 0 : 1]; }

private:
    static inline bool ready = false;
    static inline std::string title, rules;
    static inline int localSlot = 0;
    static inline Side sides[2];  // home is slot 0
};

}  // namespace Vorlane::Match::Runtime
