/*
 * Builds one phone's start message from the shared terms: a campaign gives only its stage, and
 * both players are copied in slot order.
 */
#include "referee/MatchTerms.h"

namespace Vorlane {

OnlineStartMessage MatchTerms::StartFor(int slot) const {
    OnlineStartMessage start{
        .slot = slot, .config = config, .mode = mode, .tournament = tournament, .friendly = friendly};
    if (campaign) start.adventure = campaign->stage;
    for (int side : {0, 1}) {
        start.players.push_back(seats[size_t(side)].player);
        start.players.back().slot = side;
    }
    return start;
}

}  // namespace Vorlane
