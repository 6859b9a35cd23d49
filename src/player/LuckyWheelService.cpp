#include "player/LuckyWheelService.h"

#include <algorithm>
#include <array>

#include "backend/Backend.h"
#include "base/Calendar.h"
#include "base/Hash.h"
#include "base/Text.h"
#include "engine/Time.h"
#include "player/RewardService.h"
#include "player/UnansweredRequest.h"
#include "player/Wallet.h"
#include "player/WheelVideos.h"

namespace Vorlane {
namespace {

constexpr double Fresh = 60;  // seconds

/// The means have a request each: a free spin without an answer doesn't keep anybody from paying for another.
UnansweredRequest<SpinRequest> Unanswered(SpinPay pay) {
    constexpr std::array names{"lucky_wheel_request_", "lucky_wheel_paid_request_", "lucky_wheel_ad_request_"};
    return UnansweredRequest<SpinRequest>(names[size_t(pay)]);
}

SpinRequest RequestFor(SpinPay pay) {
    if (auto kept = Unanswered(pay).Read()) return *kept;
    constexpr std::array codes{"free", "billets", "ads"};
    SpinRequest request{NewGuid(), codes[size_t(pay)]};
    Unanswered(pay).Keep(request);
    return request;
}

/// After these the same request can't be served any more.
bool IsFinal(const Outcome& outcome) {
    return outcome.code == "no_spins" || outcome.code == "paid_limit" || outcome.code == "free_available";
}

bool IsComplete(const WheelReply& reply) {
    return reply.status && reply.reward && !Trim(reply.reward->id).empty() && reply.segment >= 0 &&
           reply.segment < LuckyWheelService::Sectors;
}

WheelStatus WithoutBlankPrize(WheelStatus status) {
    if (status.pending && Trim(status.pending->id).empty()) status.pending.reset();
    return status;
}

class Spinning {
public:
    explicit Spinning(bool& now) : now(now) { now = true; }
    ~Spinning() { now = false; }

private:
    bool& now;
};

}  // namespace

LuckyWheelService::LuckyWheelService() {
    The<RewardService>().Claimed.Add(this, &LuckyWheelService::Received);
}

std::optional<SpinPay> LuckyWheelService::NextPay() const {
    if (CanSpin()) return SpinPay::Free;
    if (CanAdSpin()) return SpinPay::Ads;
    if (CanPaySpin()) return SpinPay::Billets;
    return {};
}

double LuckyWheelService::SecondsToNextSpin() const {
    return std::max(0.0, renewsAt - Time::SinceStart());
}

// --- reading ---

Task<Outcome> LuckyWheelService::EnsureFresh() {
    const bool sameDay = Current().next_at <= 0 || SecondsToNextSpin() > 0;
    if (Loaded() && sameDay && Time::SinceStart() - heardAt < Fresh) co_return Outcome();
    co_return co_await Refresh();
}

Task<Reply<WheelStatus>> LuckyWheelService::Read() {
    auto reply = co_await Backend::Call<WheelReply>("lucky_wheel_status");
    if (!reply) co_return reply.outcome;
    if (!reply->status) co_return Outcome::Refusal("error");
    HearTime(*reply->status);
    co_return WithoutBlankPrize(std::move(*reply->status));
}

void LuckyWheelService::HearTime(const WheelStatus& status) {
    const int64_t now = status.now > 0 ? status.now : int64_t(Calendar::Now());
    heardAt = Time::SinceStart();
    renewsAt = heardAt + double(status.next_at - now);
}

/// Its prize may have been among them.
void LuckyWheelService::Received(const std::vector<Reward>& rewards) {
    if (!HasPending()) return;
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
    const Spinning underWay(spinning);
    auto reply = co_await Ask(pay);
    // An earlier spin's lost answer, whose prize was received elsewhere: this one is still to come.
    if (reply && reply->replayed && !HasPending()) reply = co_await Ask(pay);
    if (reply.outcome.end == Outcome::Refused) ReadAgain();
    if (reply && pay == SpinPay::Billets) The<Wallet>().ReadAgain();
    if (reply && pay == SpinPay::Ads && The<WheelVideos>().creditSpent) The<WheelVideos>().creditSpent();
    co_return reply;
}

Task<Reply<WheelReply>> LuckyWheelService::Ask(SpinPay pay) {
    const auto kept = Unanswered(pay);
    auto reply = co_await Backend::Call<WheelReply>("lucky_wheel_spin", RequestFor(pay), Patience::OfThePlayer());
    if (IsFinal(reply.outcome)) kept.Forget();
    if (!reply) co_return reply;
    if (!IsComplete(*reply)) co_return Outcome::Refusal("error");
    kept.Forget();
    HearTime(*reply->status);
    Put(WithoutBlankPrize(*reply->status));
    co_return reply;
}

}  // namespace Vorlane
