/*
 * Fills the static data behind the loading poster. Set replaces the texts and crests and drops the
 * divisions, so SetDivisions has to come after it; SetSquads may come before or after. Ready turns
 * true in Set alone, and Clear takes it back.
 */
#include "match_scene/MatchBriefing.h"

#include <utility>

namespace Vorlane::Match::Runtime {

void MatchBriefing::Set(std::string newTitle, int local, std::string homeName, std::string homeNote,
                        std::shared_ptr<Sprite> homeCrest, std::string awayName, std::string awayNote,
                        std::shared_ptr<Sprite> awayCrest, std::string newRules) {
    title = std::move(newTitle);
    rules = std::move(newRules);
    // Each positive slot counts as 1, so 2 gives 1 and -1 gives 0.
    localSlot = local > 0 ? 1 : 0;
    // The whole side is assigned anew, so its squad is moved out and back in to survive.
    sides[0] = {std::move(homeName), std::move(homeNote), std::move(homeCrest), nullptr, std::move(sides[0].squad)};
    sides[1] = {std::move(awayName), std::move(awayNote), std::move(awayCrest), nullptr, std::move(sides[1].squad)};
    ready = true;
}

void MatchBriefing::SetSquads(std::vector<Card> home, std::vector<Card> away) {
    sides[0].squad = std::move(home);
    sides[1].squad = std::move(away);
}

void MatchBriefing::SetDivisions(std::shared_ptr<Sprite> home, std::shared_ptr<Sprite> away) {
    sides[0].division = std::move(home);
    sides[1].division = std::move(away);
}

void MatchBriefing::Clear() {
    ready = false;
    title.clear();
    rules.clear();
    for (Side& side : sides) side = {};
}

}  // namespace Vorlane::Match::Runtime
