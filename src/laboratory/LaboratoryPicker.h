#pragma once
#include "cards/Catalogue.h"
#include "ui/List.h"
#include "ui/Window.h"

namespace Vorlane {

/// Chooses the card to test, for the side that is selected on the bench.
class LaboratoryPicker : public Window {
public:
    static constexpr const char* WindowName = "laboratory_cards";

private:
    enum class Filter { All, WithPower, Drafts };

    Frame GetFrame() const override;
    void Build(Rect& page) override;
    void ShowCards();
    void AddRow(Rect& cell, const PlayerCard& card);
    bool Passes(const PlayerCard& card) const;

    Filter filter = Filter::All;
    Ref<Button> filterButton;
    Ref<InputField> search;
    Ref<List<const PlayerCard*>> list;
};

}  // namespace Vorlane
