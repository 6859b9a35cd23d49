#include "protocol/Ranked.h"

namespace Vorlane {

std::string DivisionOf(int rating) {
    size_t step = 0;
    while (step + 1 < Divisions.size() && Divisions[step + 1].floor <= rating) ++step;
    return std::string(Divisions[step].key);
}

}  // namespace Vorlane
