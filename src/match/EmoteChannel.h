#pragma once
#include <array>
#include <string>
#include <string_view>

#include "base/Event.h"
#include "match/EmoteRules.h"

namespace Vorlane::Emotes {

struct EmoteMessage {
    int slot = 0;
    std::string emoteId;

    std::string ToText() const;
    bool operator==(const EmoteMessage&) const = default;
};

using Match::EmoteRules;

/// Exchanges emotes with the other phone.
class IEmoteTransport {
public:
    virtual ~IEmoteTransport() = default;
    virtual void Send(const EmoteMessage& message) = 0;

    Event<EmoteMessage> Received;
};

/// Decides whether an emote may be shown and raises `Delivered` if so. The player's, the computer's and a remote
/// player's emotes all pass here, so both phones apply the same limits. Times are unscaled seconds: a pause or slow
/// motion doesn't stretch the cooldown.
class EmoteChannel {
public:
    explicit EmoteChannel(EmoteRules rules = {}) : rules(rules) {}

    const EmoteRules& Rules() const { return rules; }
    void Reset();

    /// `remaining` gets the seconds of cooldown left, or 0 when something else forbids it.
    bool CanSend(int slot, double now, float& remaining) const;
    float CooldownProgress(int slot, double now) const;  // 1 when ready
    bool TrySend(int slot, std::string_view emoteId, double now);
    bool Receive(const EmoteMessage& message, double now) { return TrySend(message.slot, message.emoteId, now); }

    Event<EmoteMessage> Delivered;

private:
    struct Side {
        double lastSentAt = 0;
        int sentCount = 0;
        bool hasSent = false;
    };

    EmoteRules rules;
    std::array<Side, 2> sides;
};

}  // namespace Vorlane::Emotes
