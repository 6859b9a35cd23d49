#pragma once
// The full-screen curtain that hides a change of scene. Before a match it shows the briefing as a poster, waits for the
// pictures that the match needs, and opens once all pieces are in place in the new scene.
//
// Loading that makes no progress is given up after a time limit. An online match then begins without its pictures,
// since another player waits, and is called off if its scene fails; in any other match the player may try again, play
// without what is missing, or go back.
//
//     LoadingCurtain::LoadScene("MatchSandbox");

#include <array>
#include <functional>
#include <string>

#include "engine/Routine.h"
#include "engine/Task.h"
#include "engine/Time.h"
#include "engine/ui/Ui.h"

namespace Vorlane {
class BallRail;
}

namespace Vorlane::Match::Runtime {

class VersusStage;

class LoadingCurtain : public Component {
public:
    static constexpr float FadeInSeconds = 0.25f, MinimumSeconds = 2, HoldSeconds = 0.4f, FadeOutSeconds = 0.5f;
    static constexpr float PlainSeconds = 0.8f;  // instead of the minimum, when there is no poster to look at
    static constexpr float LongestWait = 30;     // seconds without progress; in an online match, in total
    static constexpr int OnlineAttempts = 3;
    static constexpr const char* HomeScene = "Navigation";

    /// An empty message and a negative minimum mean the defaults.
    static void LoadScene(const std::string& scene, const std::string& message = "", float minimumSeconds = -1);
    /// Whether it is at least partly visible: pop-ups should wait.
    static bool IsVisible();
    /// Whether it is fully opaque.
    static bool Covers();
    /// Gives up whatever is being prepared and shows the current scene at once.
    static void AbortPreparation();
    static void Show(const std::string& message = "");
    static void Hide(float seconds = -1);

    /// Whether the new scene may be shown. The scene itself may set it when it loads; reset before every load.
    static inline std::function<bool()> SceneReady;

    // Downloads for the next match: set once, at start-up, by match_setup/MatchMedia.cpp. Without them, nothing is
    // downloaded.
    static inline std::function<Task<void>()> PrepareMedia;
    static inline std::function<float()> PreparationProgress;  // in any unit: the curtain waits while it changes
    static inline std::function<void()> CancelMediaPreparation, ReleaseMedia;

private:
    enum class Answer { None, Retry, Skip, Back };

    static LoadingCurtain* Instance();
    static LoadingCurtain& Ensure();

    void OnCreated() override;
    bool HandleBackKey();
    void BuildBar(Rect& safe);
    void BuildVersion(Rect& safe);
    void BuildQuestion(Rect& safe);
    void AddAnswer(const char* name, Answer meaning, float x0, float x1);

    void Begin(const std::string& scene, const std::string& message, float minimum);
    void RefreshContent();
    void SetOpacity(float alpha);
    void ShowArena(bool up);
    void SetStatus(const std::string& line);
    void SetProgress(float value);
    float MinimumShare() const;

    // The way to the new scene, step by step. A step that fails leaves `succeeded` false.
    Routine ChangeScene();
    Routine LoadMedia();
    Routine EnterScene();
    void ShowWaitingForOpponent();
    Routine Open();
    Routine FadeOut(float seconds);

    void Succeed() { succeeded = true; }
    void NoteProgress() { lastProgress = Time::RealNow(); }
    bool Stuck();  // no progress for LongestWait

    bool Online() const;
    bool OnlineTimeIsUp() const;
    void Ask(const std::string& error, int triesLeft);
    void ShowQuestion(bool on);
    Label& AnswerText(Answer a) { return *answers[size_t(a)]; }
    void GoHome();
    bool StopFailedPreparation(const std::string& reason);

    Ref<CanvasGroup> group;
    Ref<Image> arena, mark;
    Ref<VersusStage> poster;
    Ref<Label> status, percentage, question;
    Ref<BallRail> bar;
    std::array<Ref<Label>, 4> answers;

    std::string scene, message;
    bool toMatch = false;  // false on the way back
    float minimum = 0;
    double started = 0, preparationStarted = 0;
    float shown = 0;          // filled share of the bar: it never shrinks
    float progress = 0;       // of the awaited work
    double lastProgress = 0;  // when that last changed
    bool succeeded = false;
    Answer answer = Answer::None;
    Routine running;
};

}  // namespace Vorlane::Match::Runtime
