#pragma once
#include <optional>
#include <vector>

#include "player/Wallet.h"
#include "shop/CardRow.h"
#include "ui/Window.h"

namespace Vorlane {

class Sparks;
class TreasureLight;

/// Draws ten cards, turns them one after the other, shows what the duplicates were converted to, and ends with all
/// cards around the two best. Opened with the means of payment. Its button and the Back key skip to the next of these
/// steps.
class TenCardsWindow : public Window {
private:
    enum class Step { Waiting, Turning, Converting, Over };

    Frame GetFrame() const override { return {.form = Form::Screen}; }
    bool DelaysNotices() const override { return step != Step::Over; }
    void Build(Rect& page) override;
    void AddHeading(Rect& page);
    void AddSummary(Rect& page);
    bool Back() override;
    void OnFrame() override {
        if (step == Step::Over) RebuildOnResize();
    }
    Task<> RequestCards();
    void Skip();

    // The steps of the animation, in order.
    Routine Play();
    Routine Turn(int index);
    Routine TurnTheRest();
    Routine ConvertDuplicates();
    Routine ShowOverview();

    Routine Flip(int index, float closeSeconds, float openSeconds, bool toReward);
    void ShowFace(int index);
    void ShowReward(int index);
    void ResetCards();
    std::array<int, CardRow::Count> BestFirst() const;
    void AddResults();
    void AddResult(float side, std::shared_ptr<Sprite> picture, Color ink, const std::string& text);
    void Review(int index);
    void Recentre();
    void SetStep(Step to, const std::string& caption);

    std::vector<DrawnCard> cards;
    std::array<bool, CardRow::Count> turned{};
    std::optional<Outcome> error;
    Task<> request;
    Routine playing;
    Step step = Step::Waiting;
    Ref<CardRow> row;
    Ref<Sparks> sparks;
    Ref<TreasureLight> light;
    Ref<Label> heading, hint;
    Ref<Rect> results;
    Ref<Button> nextButton, recentreButton;
};

}  // namespace Vorlane
