#pragma once
#include <string>
#include <vector>

#include "match/Formation.h"
#include "protocol/Tournaments.h"
#include "ui/Window.h"

namespace Vorlane {

struct PlayerCard;
class Plate;

/// Chooses a cup's squad: tap a position, then a card. Changes take effect when they are saved. `Subject` is the cup's
/// id.
class CupFormationWindow : public Window {
private:
    Frame GetFrame() const override { return {.form = Form::Screen}; }
    void Build(Rect& page) override;
    void OnStarted() override;
    void OnFrame() override { RebuildOnResize(); }

    void LoadSquad();
    void FollowCup();
    void AddCards(Rect& page);
    void AddCard(Component& place, const PlayerCard& card);
    void AddFormations(Rect& page, Place place);
    void ShowSquad();
    void ChooseCard(const PlayerCard& card);
    Task<> DownloadCard(std::string card);
    void PlaceCard(const std::string& card);
    Task<> Save();

    std::vector<std::string> squad;  // keeper first
    Match::Formation formation;
    int selected = 0;
    bool edited = false;
    bool saving = false;  // the window may be rebuilt meanwhile

    struct CardButton {
        const PlayerCard* card;
        Ref<Plate> plate;
        Ref<Rect> tick;
    };
    struct FormationButton {
        Match::Formation formation;
        Ref<Plate> plate;
    };
    std::vector<CardButton> cardButtons;
    std::vector<FormationButton> formationButtons;
    Ref<CanvasGroup> changes;  // all controls but the cross
    Ref<Rect> pitch;
    Ref<Button> save;
};

}  // namespace Vorlane
