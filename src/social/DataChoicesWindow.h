#pragma once
#include "ui/Window.h"

namespace Vorlane {

/// "data_choices": whether statistics may leave the phone, and the way to what the player has told the video network.
class DataChoicesWindow : public Window {
private:
    Frame Framed() const override;
    void Build(Rect& page) override;

    void AddStatistics(Rect& room);
    void DescribeStatistics();
    void ShowVideos();
    Task<> ChooseVideos();

    Ref<Label> statistics;
    Ref<Button> videos;
};

}  // namespace Vorlane
