#include "match_scene/MatchCompanions.h"

#include <utility>
#include <vector>

namespace Vorlane::Match::Runtime {

static std::vector<MatchCompanions::Join> atCreation, atStart;

void MatchCompanions::AtCreation(Join join) {
    atCreation.push_back(std::move(join));
}
void MatchCompanions::AtStart(Join join) {
    atStart.push_back(std::move(join));
}
void MatchCompanions::Clear() {
    atCreation.clear();
    atStart.clear();
}

void MatchCompanions::Created(MatchRunner& runner) {
    for (const Join& join : atCreation) join(runner);
}
void MatchCompanions::Started(MatchRunner& runner) {
    for (const Join& join : atStart) join(runner);
}

}  // namespace Vorlane::Match::Runtime
