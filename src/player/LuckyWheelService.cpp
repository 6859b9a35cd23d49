/*
 * Keeps the wheel's status, sends spins and follows the credit earned by a video. Read and
 * SendSpin both pass the server's status through UpdateClock and WithoutBlankPrize before it is
 * used. Spin adds what surrounds a request: one at a time, a second try after a replayed answer,
 * and new readings of whatever the spin may have changed. WatchVideo opens a waiting period that
 * TakeCredit or its deadline ends.
 */
#include "player/LuckyWheelService.h"

#include <algorithm>
#include <array>

#include "backend/Backend.h"
#include "base/Calendar.h"
#include "base/Text.h"
#include "engine/SleeplessClock.h"
#include "engine/Time.h"
#include "player/PaidCall.h"
#include "player/RewardService.h"
#include "player/Wallet.h"
#include "player/WheelVideos.h"

namespace Vorlane {
namespace {

constexpr double Fresh = 60;  // seconds

// Indexed by SpinPay, like the names in SpinCall, so the order must follow the enum.
constexpr std::array PayCodes{"free", "billets", "ads"};

/// After these refusals, repeating the same request is useless.
bool EndsRequest(const std::string& refusal) {
    return refusal == "no_spins" || refusal == "paid_limit" || refusal == "free_available" ||
           refusal == "price_changed";
}

/// One stored request per means of payment: an unanswered free spin doesn't block a paid one.
PaidCall<SpinRequest> SpinCall(SpinPay pay) {
    constexpr std::array names{"lucky_wheel_request_", "lucky_wheel_paid_request_", "lucky_wheel_ad_request_"};
    return {"lucky_wheel_spin", names[size_t(pay)], &EndsRequest};
}

// SendSpin uses the status without a test and relies on this check.
bool IsComplete(const WheelReply& reply) {
    return reply.status && reply.reward && !Trim(reply.reward->id).empty() && reply.segment >= 0 &&
           reply.segment < LuckyWheelService::Sectors;
}

WheelStatus WithoutBlankPrize(WheelStatus status) {
    // A prize without an id can't be matched with a claimed reward in Received, so it would stay
    // pending.
    if (status.pending && Trim(status.pending->id).empty()) status.pending.reset();
    return status;
}

/// Sets the flag while it exists.
class ScopedFlag {
public:
    // The destructor clears the flag on every way out of the coroutine, so a failed spin can't
    // block the next one.
    explicit ScopedFlag(bool& flag) : flag(flag) { flag = true; }
    ~ScopedFlag() { flag = false; }

private:
    bool& flag;
};

}  // namespace

LuckyWheelService::LuckyWheelService() {
    The<RewardService>().Claimed.Add(this, &LuckyWheelService::Received);
}

bool LuckyWheelService::CanPaySpin() const {
    const WheelStatus& status = Current();
    return !CanSpin() && status.paid_remaining > 0 && status.paid_price > 0;
}

int LuckyWheelService::MissingBillets() const {
    const auto& wallet = The<Wallet>();
    // With a price of 50 and a balance of 30, 20 are missing; a balance of 80 gives 0, not -30.
    return wallet.Loaded() ? std::max(0, Current().paid_price - wallet.BalanceOf(Pay::Billets)) : 0;
}

std::optional<SpinPay> LuckyWheelService::NextPay() const {
    if (CanSpin()) return SpinPay::Free;
    if (CanAdSpin()) return SpinPay::Ads;
    if (CanPaySpin()) return SpinPay::Billets;
    return {};
}

double LuckyWheelService::SecondsToNextSpin() const {
    return std::max(0.0, renewsAt - SleeplessClock::Now());
}

// --- reading ---

Task<Outcome> LuckyWheelService::EnsureFresh() {
    // Without a renewal time, SecondsToNextSpin is 0 as well. The first test keeps that from
    // looking like a new day at each call.
    const bool sameDay = Current().next_at <= 0 || SecondsToNextSpin() > 0;
    if (Loaded() && sameDay && !AwaitsCredit() && SleeplessClock::Now() - readAt < Fresh) co_return Outcome();
    co_return co_await Refresh();
}

Task<Reply<WheelStatus>> LuckyWheelService::Read() {
    auto reply = co_await Backend::Call<WheelReply>("lucky_wheel_status", Nothing(), RetryPolicy::ForPlayer());
    if (!reply) co_return reply.outcome;
    if (!reply->status) co_return Outcome::Refusal("error");
    UpdateClock(*reply->status);
    co_return WithoutBlankPrize(std::move(*reply->status));
}

void LuckyWheelService::UpdateClock(const WheelStatus& status) {
    // The server's own time is preferred, so a wrong clock on the phone doesn't shift the renewal.
    // With now = 1000 and next_at = 4600, the wheel renews 3600 seconds after this reading.
    const int64_t now = status.now > 0 ? status.now : int64_t(Calendar::Now());
    readAt = SleeplessClock::Now();
    renewsAt = readAt + double(status.next_at - now);
}

/// The wheel's prize may be among them.
void LuckyWheelService::Received(const std::vector<Reward>& rewards) {
    if (!HasPending()) return;
    // Other rewards can be claimed while the wheel's prize still waits; they leave it alone.
    if (std::ranges::find(rewards, Current().pending->id, &Reward::id) == rewards.end()) return;
    Edit([](WheelStatus& mine) {
        mine.pending.reset();
        mine.segment = -1;
    });
}

// --- spinning ---

Task<Reply<WheelReply>> LuckyWheelService::Spin(SpinPay pay) {
    if (spinning) co_return Outcome::Refusal("busy");
    if (The<BackendSession>().UserId().empty()) co_return Outcome{Outcome::Offline};
    const ScopedFlag running(spinning);
    // SendSpin has already stored the status that came with the answer, so HasPending below speaks
    // of the prize after this spin.
    auto reply = co_await SendSpin(pay);
    // This was the lost answer of an earlier spin whose prize is already claimed: spin again.
    if (reply && reply->replayed && !HasPending()) reply = co_await SendSpin(pay);
    const bool refused = reply.outcome.end == Outcome::Refused;
    // A refusal suggests that the status held here is out of date, for example its price or the
    // spins left.
    if (refused) ReadAgain();
    if ((reply || refused) && pay == SpinPay::Billets) The<Wallet>().ReadAgain();
    if (reply && pay == SpinPay::Ads && The<WheelVideos>().readCredits) The<WheelVideos>().readCredits();
    co_return reply;
}

Task<VideoEnd> LuckyWheelService::WatchVideo(CancelToken cancel) {
    constexpr double creditTimeout = 90;  // seconds
    // Noted before the video, so that TakeCredit can recognize the increase.
    creditsBefore = Current().ad_credits;
    const std::string watcher = The<BackendSession>().UserId();
    const VideoEnd end = co_await The<WheelVideos>().watch(std::move(cancel));
    const bool earned = end == VideoEnd::Verified || end == VideoEnd::Pending;
    // The account may have changed during the video; the new player must not wait for a credit
    // that someone else earned.
    creditDeadline = earned && The<BackendSession>().UserId() == watcher ? Time::RealNow() + creditTimeout : 0;
    co_await ReadAgain();
    co_return end;
}

bool LuckyWheelService::AwaitsCredit() const {
    return Time::RealNow() < creditDeadline;
}

bool LuckyWheelService::TakeCredit() {
    // With 1 credit before the video, a count of 2 returns true. Clearing the deadline makes the
    // next call return false.
    if (!AwaitsCredit() || Current().ad_credits <= creditsBefore) return false;
    creditDeadline = 0;
    return true;
}

Task<Reply<WheelReply>> LuckyWheelService::SendSpin(SpinPay pay) {
    SpinRequest request{.pay = PayCodes[size_t(pay)]};
    // Sends the price known here, so that the server can refuse with "price_changed" if it has
    // another one.
    if (pay == SpinPay::Billets) request.price = Current().paid_price;
    auto reply = co_await SpinCall(pay).Ask<WheelReply>(request, &IsComplete);
    if (!reply) co_return reply;
    UpdateClock(*reply->status);
    // The status is copied, not moved, because the caller still gets the whole reply.
    Put(WithoutBlankPrize(*reply->status));
    co_return reply;
}

}  // namespace Vorlane
