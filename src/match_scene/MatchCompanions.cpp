/*
 * Keeps two lists of callbacks and runs each in the order of its entries. Nothing removes entries
 * or filters duplicates, so a callback added twice runs twice.
 */
#include "match_scene/MatchCompanions.h"

#include <utility>
#include <vector>

#include "engine/World.h"

namespace Vorlane::Match::Runtime {

namespace {

struct Companions {
    std::vector<MatchCompanions::Join> atCreation, atStart;
};

}  // namespace

void MatchCompanions::AtCreation(Join join) {
    The<Companions>().atCreation.push_back(std::move(join));
}
void MatchCompanions::AtStart(Join join) {
    The<Companions>().atStart.push_back(std::move(join));
}

void MatchCompanions::Created(MatchRunner& runner) {
    // A callback must not add to the list being run: a growing vector would invalidate this loop's
    // iterators.
    for (const Join& join : The<Companions>().atCreation) join(runner);
}
void MatchCompanions::Started(MatchRunner& runner) {
    for (const Join& join : The<Companions>().atStart) join(runner);
}

}  // namespace Vorlane::Match::Runtime
