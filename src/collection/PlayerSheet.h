#pragma once
#include "cards/Catalogue.h"
#include "engine/Task.h"
#include "engine/World.h"
#include "engine/ui/Rect.h"

namespace Vorlane {

class DownloadPrompt;

/// What a player card is worth, what experience would make of it, and its place in the squad.
class PlayerSheet : public Component {
public:
    void Show(const PlayerCard& card);

private:
    void Draw();
    void AddHeader();
    void AddCard();
    void AddStats(Component& panel);
    void AddStat(Component& row, Match::PionStat stat, int now, int then);
    void AddDetails(Component& panel);
    void AddSquadAction();
    void AddUpgrade();
    void AddLevel(Component& panel, int gain);
    void AddExperienceCard(Component& panel, int place, const CollectionItem& item);
    void AddUpgradeButton(Component& panel, int gain);

    void ChooseExperience();
    void ActOnSquad();
    Task<> Improve();

    bool Owned() const;
    int Xp() const;
    bool Maxed() const;
    bool Improving() const;
    int Gain() const;  // of the chosen experience card

    const PlayerCard* card = nullptr;  // the catalogue never changes
    Ref<DownloadPrompt> download;      // on the card, until its picture is there

    /// Stays as it is while the player looks at the same card, also when they close it and come back.
    struct Choice {
        std::string card;
        std::string experience;  // the item to spend; empty when there is none
        bool details = false;
    };
    Choice& choice = The<Choice>();
};

}  // namespace Vorlane
