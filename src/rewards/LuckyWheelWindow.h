#pragma once
#include <array>
#include <string>

#include "engine/TaskTools.h"
#include "player/LuckyWheelService.h"
#include "player/WheelVideos.h"
#include "ui/Window.h"

namespace Vorlane {

class LuckyWheel;

/// The lucky wheel: one free spin a day, a few more for tickets, and one for each watched video if videos are offered.
/// The server decides the result; the prize is claimed as soon as the wheel has stopped.
class LuckyWheelWindow : public Window {
private:
    Frame GetFrame() const override { return {.form = Form::Screen}; }
    bool DelaysNotices() const override { return busy; }
    void Build(Rect& page) override;
    bool Back() override { return busy && !watching; }
    void OnStarted() override;
    void OnFrame() override;
    void OnFocus(bool focused) override;
    void OnDestroyed() override { video.Cancel(); }

    void AddColumn(Rect& column);
    void AddPrizes(Rect& column);
    void AddPrize(Rect& panel, int segment);
    void AddButtons(Rect& column);
    void Render();
    void ShowPrizes();
    void MarkAsWon(int segment);  // -1: none
    void ShowVideoOffer();
    static int MissingBillets();
    static std::string ExplainMissing();
    std::string Caption() const;
    std::string StatusLine() const;
    void ShowMessage(const std::string& text);

    Task<> Refresh();
    Task<> Act(bool videoOnly);
    Task<> Spin(SpinPay pay);
    Task<> Present(int segment);
    Task<> Claim();
    Task<> WatchVideo();
    void SpinForVideo();
    static std::string ExplainSpin(const Outcome& outcome);

    Ref<LuckyWheel> wheel;
    Ref<Label> statusLabel;  // status, or the latest message
    Ref<Button> action, videoButton;
    Ref<Label> videoHint;
    struct PrizeTile {
        Ref<Image> ground;
        Ref<Rect> picture;
        Ref<Label> name;
    };
    std::array<PrizeTile, LuckyWheelService::Sectors> tiles;

    bool busy = false, loading = false, watching = false, claimFailed = false;
    std::string shownPrize;        // id of the pending prize that the wheel has already shown
    std::string message;           // shown instead of the status for some seconds
    bool explainsMissing = false;  // the message says how many tickets are missing
    double messageUntil = 0, nextRefresh = 0;

    // The wheel spins for a watched video as soon as the server has confirmed it.
    CancelSource video;
    bool creditAwaited = false;  // as last shown
};

}  // namespace Vorlane
