#pragma once
#include <string>
#include <vector>

#include "protocol/Tournaments.h"
#include "ui/Window.h"

namespace Vorlane {

/// "tournaments": all cups and leagues, side by side. Opened with a cup's id, it goes on to that cup.
class TournamentWindow : public Window {
private:
    Frame GetFrame() const override { return {.form = Form::Screen}; }
    void Build(Rect& page) override;
    void OnStarted() override;
    void OnFrame() override;
    void OnFocus(bool focused) override {
        if (focused) Load();
    }

    Task<> Load();
    Task<> Retry();
    void OpenWantedCup();
    void ShowMoney();
    void ShowAll();
    void AddRetry();
    void AddCards(Vec2 position);
    void AddCard(const Tournament& tournament, Rect& place);
    void AddCupCard(const Tournament& cup, Rect& place);
    void AddCupFacts(const Tournament& cup, Rect& facts);
    void AddCupAction(const Tournament& cup, Rect& facts);
    void AddAction(const Tournament& tournament, Rect& card);
    void AddClock(const Tournament& tournament, Component& parent, Place place);

    void Join(const Tournament& tournament);
    Task<> SendJoin(std::string id);
    Task<> OpenCup(std::string id);

    struct Clock {
        Ref<Label> text;
        std::string id;
    };
    std::vector<Clock> clocks;
    Ref<Rect> cardArea;  // holds the cards
    Ref<Rect> row;
    Ref<class Amount> coins, tickets;
    std::string shownState;                 // the data that the cards were built from
    std::string confirming;                 // the tournament whose next tap pays the entry fee
    double confirmUntil = 0;                // real seconds
    double nextUpdate = 0, nextReload = 0;  // real seconds
    bool loading = false, cardsAppeared = false, cupOpened = false;
};

}  // namespace Vorlane
