#pragma once
#include <memory>
#include <string>

#include "engine/Component.h"
#include "match/MatchServices.h"

namespace Vorlane::Match::Runtime {

/// Tells a match who plays when no meta game does: whoever was asked for last, or the two sides set here when the scene
/// was opened by itself.
class OfflineMatchContextProvider : public Component {
public:
    static constexpr int CreationOrder = -20;  // before the runner asks

    int teamIdSlot0 = 1, teamIdSlot1 = 2;
    std::string teamNameSlot0 = "Domicile", teamNameSlot1 = "Visiteur";
    std::string playerNameSlot0, playerNameSlot1;
    OpponentKind opponentKind = OpponentKind::Ai;

    MatchContext BuildContext() const;

private:
    void OnCreated() override;
    void OnDestroyed() override;

    std::shared_ptr<IMatchContextProvider> service;
};

}  // namespace Vorlane::Match::Runtime
