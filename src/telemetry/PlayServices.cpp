/*
 * Turns the store's callbacks into tasks that yield a plain code, with the rules for updates and
 * reviews on top. Each request goes through Call, which waits for Platform's answer and logs
 * failures, so callers only need the code. The date of the last review request is kept in the
 * preferences, while a pending win lives in memory and is lost when the game closes.
 */
#include "telemetry/PlayServices.h"

#include "base/Calendar.h"
#include "base/Log.h"
#include "base/Text.h"
#include "engine/Preferences.h"
#include "telemetry/ServiceAnswer.h"

namespace Vorlane {
namespace {

constexpr float Timeout = 60;  // seconds in the game; time in the store's dialog doesn't count
constexpr int MinimumWins = 3;
// 90 days are 7,776,000 seconds.
constexpr int64_t ReviewEvery = 90 * 24 * 60 * 60;
constexpr const char* LastReviewKey = "play.review.last";

std::string NameOf(PlayServices::Dialog dialog) {
    return dialog == PlayServices::Dialog::Review ? "requestReview" : "startImmediateUpdate";
}

// A value that can't be read counts as 0, so long ago that the next request is allowed.
int64_t LastReview() {
    int64_t last = 0;
    return ReadNumber(Preferences::Text(LastReviewKey, "0"), last) ? last : 0;
}

}  // namespace

Task<std::string> PlayServices::Call(Dialog dialog) {
    Result result{"unavailable", "aucun service sur cet appareil"};
    if (Platform)
        result = co_await AnswerOf<Result>([dialog](auto answered) { Platform(dialog, std::move(answered)); }, Timeout);
    // AnswerOf returns an empty Result after the timeout or when Platform throws.
    if (result.code.empty()) result = {"unavailable", "aucune réponse"};
    if (result.code == "unavailable")
        LogWarning("[PlayServices] " + NameOf(dialog) + " indisponible : " + result.message);
    if (result.code == "failed") LogWarning("[PlayServices] Échec : " + result.message);
    co_return result.code;
}

Task<bool> PlayUpdates::StartImmediate() {
    const std::string code = co_await PlayServices::Call(PlayServices::Dialog::StartUpdate);
    co_return code == "started" || code == "cancelled";
}

void PlayUpdates::Resume() {
    if (PlayServices::IsSupported()) PlayServices::Call(PlayServices::Dialog::ResumeUpdate);
}

void PlayReview::NoteWin(int totalWins) {
    winPending |= totalWins >= MinimumWins;
}

/// Saved before asking, so that a failed request counts too.
void PlayReview::TryRequest() {
    // The win is used up even if the 90 days aren't over, so a later attempt needs a new win.
    if (!std::exchange(winPending, false)) return;
    const int64_t now = int64_t(Calendar::Now());
    if (now - LastReview() < ReviewEvery) return;
    Preferences::Set(LastReviewKey, std::to_string(now));
    Preferences::Flush();
    PlayServices::Call(PlayServices::Dialog::Review);
}

}  // namespace Vorlane
