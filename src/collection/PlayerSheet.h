#pragma once
#include "cards/Catalogue.h"
#include "engine/Task.h"
#include "engine/World.h"
#include "engine/ui/Rect.h"

namespace Vorlane {

class DownloadPrompt;

/// Details of a player card: its values, what an experience card would improve, and adding it to or removing it from
/// the squad.
class PlayerSheet : public Component {
public:
    void Show(const PlayerCard& card);

private:
    void Draw();
    void AddHeader();
    void AddCard();
    void AddStats(Component& panel);
    void AddStat(Component& row, Match::PionStat stat, int now, int after);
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
    int Gain() const;  // XP from the chosen experience card

    const PlayerCard* card = nullptr;  // stays valid: the catalogue never changes
    Ref<DownloadPrompt> download;      // covers the card until its picture is downloaded

    /// Kept when the player closes this card and opens it again; reset for another card.
    struct Choice {
        std::string card;
        std::string experience;  // the item to spend; empty when there is none
        bool usedUp = false;     // the last item of that kind was spent: the player chooses the next
        bool details = false;
    };
    Choice& choice = The<Choice>();
};

}  // namespace Vorlane
