/*
 * Places a rating on the ladder and derives a bot's skill.
 */
#include "protocol/Ranked.h"

#include <algorithm>

namespace Vorlane {

std::string DivisionOf(int rating) {
    size_t step = 0;
    while (step + 1 < Divisions.size() && Divisions[step + 1].floor <= rating) ++step;
    return std::string(Divisions[step].key);
}

float SkillOf(int rating) {
    // 1000 gives 300 / 1100, about 0.27.
    return std::clamp(float(rating - LowestRating) / 1100, 0.15f, 0.95f);
}

}  // namespace Vorlane
