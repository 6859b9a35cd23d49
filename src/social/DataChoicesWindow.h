#pragma once
#include "ui/Window.h"

namespace Vorlane {

/// "data_choices": turns analytics on or off, and opens the ad network's privacy options.
class DataChoicesWindow : public Window {
private:
    Frame GetFrame() const override;
    void Build(Rect& page) override;

    void AddStatistics(Rect& area);
    void DescribeStatistics();
    void UpdateAdChoices();
    Task<> OpenAdChoices();

    Ref<Label> statistics;
    Ref<Button> adChoices;
};

}  // namespace Vorlane
