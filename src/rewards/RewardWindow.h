#pragma once
#include <vector>

#include "engine/Task.h"
#include "protocol/Rewards.h"
#include "rewards/RewardPart.h"
#include "ui/Window.h"

namespace Vorlane {

class TreasureLight;

/// Reveals rewards one after the other; a touch shows all at once. Opened for nothing, it offers what waits for the
/// player, and its button claims that. Opened for a reward as JSON, it shows what was received already.
class RewardWindow : public Window {
public:
    /// After the one that is being looked at, if any.
    static void ShowReceived(const Reward& reward);

    /// So many columns, at such a scale, fill the room best.
    struct Fit {
        int columns = 1;
        float scale = 0;
    };
    static Fit FitTiles(int count, Vec2 room);

private:
    struct Tile {
        Ref<Rect> root;
        Ref<Label> number;
        int amount = 0;
    };

    Frame Framed() const override { return {.form = Form::Screen, .veil = 0.94f}; }
    void Build(Rect& page) override;
    bool Back() override;
    void AddButton(Rect& page);

    Task<> Begin();
    Routine Present();
    Routine Reveal(size_t tile);
    Routine Clear();
    void SkipReveal();
    void Finish();

    void ShowTiles(const Reward& reward);
    void AddTile(const RewardPart& part, Place place);
    std::string StepTitle(size_t index) const;
    void Press();
    Task<> Claim();

    std::vector<Reward> rewards;
    bool received = false;  // there is nothing to claim
    bool revealed = false, claiming = false;
    Ref<TreasureLight> light;
    Ref<Rect> room;  // where the tiles stand
    Ref<Label> heading, message;
    Ref<Button> button;
    std::vector<Tile> tiles;
    Routine presenting;
    Task<> beginning;
};

}  // namespace Vorlane
