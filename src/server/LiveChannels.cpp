/*
 * Keeps track of connected phones, passes their messages to the callback registered for the
 * action, and sends texts back. Two maps under one mutex hold the state: channels by number, and
 * each account's current channel number. They change together, so an account's number leads to an
 * existing channel. Whatever closes a channel first updates the maps under the lock, then releases
 * it and runs the closed callbacks, which may therefore call back into this class.
 */
#include "server/LiveChannels.h"

#include "base/Failure.h"
#include "protocol/Live.h"

namespace Vorlane {

// Registering an action again replaces its callback, whereas `OnClosed` adds to a list.
void LiveChannels::OnMessage(std::string action, std::function<void(const LiveMessage&)> callback) {
    messageCallbacks[std::move(action)] = std::move(callback);
}

void LiveChannels::OnClosed(std::function<void(const std::string&, int)> callback) {
    closedCallbacks.push_back(std::move(callback));
}

int LiveChannels::Open(std::string account, std::string session, Peer peer) {
    std::optional<Closed> previous;
    std::unique_lock lock(mutex);
    // Replacing happens under the same lock as the registration below, so no other thread sees the
    // account with two channels or briefly offline.
    if (const auto known = byAccount.find(account); known != byAccount.end())
        previous = Close(channels.find(known->second), "replaced");
    // Numbers aren't reused, so a late message or `Remove` for a replaced channel finds nothing
    // instead of hitting its successor.
    const int channel = ++lastChannel;
    // Must precede the next line, which moves `account` away.
    byAccount[account] = channel;
    channels[channel] = {std::move(account), std::move(session), std::move(peer)};
    lock.unlock();
    NotifyClosed(previous);
    return channel;
}

/// An unknown request gets an error, so that the phone doesn't wait for an answer.
StoreWork LiveChannels::Receive(int channel, std::string_view text) {
    // Messages on a closed channel and texts that aren't JSON are dropped without an answer.
    const auto account = AccountOf(channel);
    const auto document = account ? JsonDocument::Parse(text) : std::nullopt;
    if (!document) return {};
    StoreWork storeWork;
    // Refers to local variables of this call, so a callback must copy what it keeps for later.
    const LiveMessage message{channel, *account, document->Root(), storeWork};
    const std::string* action = message.fields["do"].Text();
    const auto callback = action ? messageCallbacks.find(*action) : messageCallbacks.end();
    if (callback == messageCallbacks.end()) {
        if (message.Number()) Send(channel, ToJson(LiveAnswer{.re = message.Number(), .error = "unknown"}));
        return {};
    }
    TryTo("LiveChannels: " + *action, [&] { callback->second(message); });
    // The channel may have closed during the callback. Notify again, or a search that the callback began would stay.
    if (!AccountOf(channel)) NotifyClosed(Closed{*account, channel});
    return storeWork;
}

std::optional<std::string> LiveChannels::AccountOf(int channel) const {
    std::lock_guard lock(mutex);
    const auto found = channels.find(channel);
    if (found == channels.end()) return {};
    return found->second.account;
}

std::string LiveChannels::SessionOf(int channel) const {
    std::lock_guard lock(mutex);
    const auto found = channels.find(channel);
    return found == channels.end() ? "" : found->second.session;
}
std::string LiveChannels::AddressOf(int channel) const {
    std::lock_guard lock(mutex);
    const auto found = channels.find(channel);
    return found == channels.end() ? "" : found->second.peer.address;
}

void LiveChannels::Remove(int channel) {
    std::unique_lock lock(mutex);
    // A channel that was already replaced or closed is no longer in the map, so its disconnection
    // changes nothing and notifies nobody.
    const auto closed = Close(channels.find(channel), "");
    lock.unlock();
    NotifyClosed(closed);
}

/// An empty `why` means that the phone has disconnected.
std::optional<LiveChannels::Closed> LiveChannels::Close(Channels::iterator channel, const std::string& why) {
    // The caller holds the mutex and must pass the result to `NotifyClosed` after releasing it.
    if (channel == channels.end()) return {};
    // Copied before the erasure below destroys the channel.
    Closed closed{channel->second.account, channel->first};
    if (!why.empty()) channel->second.peer.close(why);
    byAccount.erase(closed.account);
    channels.erase(channel);
    return closed;
}

void LiveChannels::NotifyClosed(const std::optional<Closed>& closed) const {
    if (!closed) return;
    for (const auto& callback : closedCallbacks) callback(closed->account, closed->channel);
}

void LiveChannels::Send(const std::string& account, const std::string& text) {
    std::lock_guard lock(mutex);
    const auto known = byAccount.find(account);
    if (known != byAccount.end()) channels.at(known->second).peer.send(text);
}

void LiveChannels::Send(int channel, const std::string& text) {
    std::lock_guard lock(mutex);
    const auto found = channels.find(channel);
    if (found != channels.end()) found->second.peer.send(text);
}

bool LiveChannels::IsOnline(const std::string& account) const {
    std::lock_guard lock(mutex);
    return byAccount.contains(account);
}

bool LiveChannels::IsOnlineElsewhere(const std::string& account, const std::string& session) const {
    std::lock_guard lock(mutex);
    const auto known = byAccount.find(account);
    // False for an offline account too.
    return known != byAccount.end() && channels.at(known->second).session != session;
}

void LiveChannels::CloseAccount(const std::string& account, const std::string& why, const std::string& session) {
    std::unique_lock lock(mutex);
    const auto known = byAccount.find(account);
    if (known == byAccount.end()) return;
    const auto channel = channels.find(known->second);
    // Ending an old session thus leaves the channel alone if another phone has taken it over. An
    // empty `session` closes whichever channel is open.
    if (!session.empty() && channel->second.session != session) return;
    const auto closed = Close(channel, why);
    lock.unlock();
    NotifyClosed(closed);
}

}  // namespace Vorlane
