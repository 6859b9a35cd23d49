/*
 * Keeps the campaign closed while its map can be shown: a refresh sets the error and is refused
 * without asking the server. After a match, the stage to return to is kept in memory together with
 * the user's id, and is given back only while that user is signed in.
 */
#include "player/AdventureService.h"

#include "base/Texts.h"
#include "cards/Catalogue.h"

namespace Vorlane {

std::string AdventureService::ComingSoon() {
    return Texts::Get("Home_Adventure_Soon", "Champion de Zezadod arrive bientôt : dix royaumes à traverser !");
}

std::string AdventureService::StageName(int kind) {
    if (kind == 2) return Texts::Get("Adventure_Trial", "Épreuve tactique");
    if (kind == 3) return Texts::Get("Adventure_Champion", "Champion du royaume");
    // Kinds other than 2 and 3 also end up here.
    return Texts::Get("Adventure_Qualifier", "Qualification");
}

std::string AdventureService::OpponentOf(const AdventureStage& stage) {
    const std::string kingdom(CollectionCatalog::WordOf(Kingdom(stage.kingdom)));
    return Texts::Get("Adventure_Opponent_" + kingdom, stage.opponent);
}

Task<Outcome> AdventureService::Refresh() {
    error = "coming_soon";
    Changed();
    co_return Outcome::Refusal(error);
}

void AdventureService::Remember(const AdventureResult& result) {
    returnStage = result.next_stage_id.empty() ? result.stage_id : result.next_stage_id;
    returnUser = The<BackendSession>().UserId();
    Changed();
}

std::string AdventureService::ReturnStageId() const {
    // Compared at each call, so the answer doesn't depend on `Forget` having run first.
    return returnUser == The<BackendSession>().UserId() ? returnStage : "";
}

void AdventureService::Forget() {
    error = returnStage = returnUser = "";
    Changed();
}

}  // namespace Vorlane
