/*
 * Keeps a record for each side of its last emote and its count, and measures new ones against the
 * cooldown and the limit per match. `TrySend` asks `CanSend` first and changes the record only on
 * success, so a refused emote neither restarts the cooldown nor counts towards the limit.
 */
#include "match/EmoteChannel.h"

#include <algorithm>

#include "base/Format.h"

namespace Vorlane::Emotes {

std::string EmoteMessage::ToText() const {
    return Format("Emote[slot={0}, id={1}]", {slot, emoteId});
}

void EmoteChannel::Reset() {
    sides = {};
}

bool EmoteChannel::CanSend(int slot, double now, float& remaining) const {
    remaining = 0;
    if (slot != 0 && slot != 1) return false;
    const Side& side = sides[size_t(slot)];
    if (rules.maxPerMatch >= 1 && side.sentCount >= rules.maxPerMatch) return false;
    if (!side.hasSent) return true;
    // With a cooldown of 3 and the last emote at 10, a call at 12 leaves 1 second.
    remaining = float(std::max(0.0, side.lastSentAt + rules.cooldownSeconds - now));
    return remaining <= 0;
}

float EmoteChannel::CooldownProgress(int slot, double now) const {
    if ((slot != 0 && slot != 1) || !sides[size_t(slot)].hasSent || rules.cooldownSeconds <= 0) return 1;
    return float(std::clamp((now - sides[size_t(slot)].lastSentAt) / rules.cooldownSeconds, 0.0, 1.0));
}

bool EmoteChannel::TrySend(int slot, std::string_view emoteId, double now) {
    float remaining = 0;
    if (emoteId.empty() || !CanSend(slot, now, remaining)) return false;
    Side& side = sides[size_t(slot)];
    side.lastSentAt = now;
    side.hasSent = true;
    ++side.sentCount;
    // Raised after the record is updated, so a listener that asks the channel finds this emote
    // already counted.
    Delivered({slot, std::string(emoteId)});
    return true;
}

}  // namespace Vorlane::Emotes
