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

    Frame Framed() const override;
    void OnStarted() override;
    void OnFrame() override { FollowRoom(); }
    void Build(Rect& page) override;
    Task<Reply<std::vector<Line>>> Load();
    Task<> KeepTime();
    std::vector<Line> Lines() const;
    void Follow();
    void AddRow(Rect& cell, const Line& line);
    void Act(const Line& line);

    Ref<List<Line>> list;
    Ref<Rect> nothing;
    std::string seenBefore;
    bool opened = false, shown = false;
};

}  // namespace Vorlane
