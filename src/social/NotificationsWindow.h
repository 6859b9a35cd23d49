#pragma once
#include <vector>

#include "social/NoticeText.h"
#include "ui/List.h"
#include "ui/Window.h"

namespace Vorlane {

/// "notifications", opened by the bell: the notices of the last week. New ones stay marked until the window closes.
class NotificationsWindow : public Window {
private:
    struct Line {
        Notice notice;
        NoticeText text;
    };

    Frame GetFrame() const override;
    void OnCreated() override;
    void OnFrame() override { RebuildOnResize(); }
    void Build(Rect& page) override;
    Task<Reply<std::vector<Line>>> Load();
    Task<> UpdateRegularly();
    std::vector<Line> Lines() const;
    void Update();
    void AddRow(Rect& cell, const Line& line);
    void Act(const Line& line);

    Ref<List<Line>> list;
    Ref<Rect> emptyNote;
    std::string seenBefore;  // when the window opened; later notices are marked as new
    bool shown = false;      // the list is filled
    bool answered = false;   // the service has read the notices since the window opened
};

}  // namespace Vorlane
