#pragma once
#include <string>
#include <vector>

#include "match/Formation.h"
#include "protocol/Tournaments.h"
#include "ui/Window.h"

namespace Vorlane {

struct PlayerCard;
class Plate;

/// Chooses a cup's squad: tap a position, then a card. Changes take effect when they are saved. `About` is the cup's
/// id.
class CupFormationWindow : public Window {
private:
    Frame Framed() const override { return {.form = Form::Screen}; }
    void Build(Rect& page) override;
    void OnStarted() override;
    void OnFrame() override { FollowRoom(); }

    void Load();
    void AddCards(Rect& page);
    void AddCard(Component& place, const PlayerCard& card);
    void AddFormations(Rect& page, Place place);
    void Draw();
    void Pick(int slot);
    void Choose(const PlayerCard& card);
    Task<> Fetch(std::string card);
    void Put(const std::string& card);
    Task<> Save();

    std::vector<std::string> squad;  // keeper first
    Match::Formation formation;
    int selected = 0;

    struct Row {
        const PlayerCard* card;
        Ref<Plate> plate;
        Ref<Rect> tick;
    };
    struct Choice {
        Match::Formation formation;
        Ref<Plate> plate;
    };
    std::vector<Row> rows;
    std::vector<Choice> choices;
    Ref<Rect> pitch;
    Ref<Button> save;
};

}  // namespace Vorlane
