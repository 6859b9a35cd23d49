#include "server/LiveChannels.h"

#include "base/Log.h"
#include "protocol/Live.h"

namespace Vorlane {

void LiveChannels::Hear(std::string what, std::function<void(const LiveMessage&)> topic) {
    topics[std::move(what)] = std::move(topic);
}

void LiveChannels::HearClosed(std::function<void(const std::string&, int)> listener) {
    listeners.push_back(std::move(listener));
}

int LiveChannels::Open(std::string account, std::string session, Peer peer) {
    std::optional<Ended> older;
    std::unique_lock lock(gate);
    if (const auto known = byAccount.find(account); known != byAccount.end())
        older = End(channels.find(known->second), "replaced");
    const int number = ++last;
    byAccount[account] = number;
    channels[number] = {std::move(account), std::move(session), std::move(peer)};
    lock.unlock();
    TellClosed(older);
    return number;
}

/// An unknown request gets an error, so that the phone doesn't wait for an answer.
void LiveChannels::Receive(int channel, std::string_view text) {
    const auto account = AccountOf(channel);
    const auto document = account ? JsonDocument::Parse(text) : std::nullopt;
    if (!document) return;
    const LiveMessage message{channel, *account, document->Root()};
    const std::string* what = message.fields["do"].Text();
    const auto topic = what ? topics.find(*what) : topics.end();
    if (topic == topics.end()) {
        if (message.Number()) Answer(channel, ToJson(LiveAnswer{.re = message.Number(), .error = "unknown"}));
        return;
    }
    try {
        topic->second(message);
    } catch (const std::exception& e) {
        LogError("[LiveChannels] " + *what + ": " + e.what());
    }
    // The channel may have closed during the callback. Tell listeners again, or a search that it began would stay.
    if (!AccountOf(channel)) TellClosed(Ended{*account, channel});
}

std::optional<std::string> LiveChannels::AccountOf(int channel) const {
    std::lock_guard lock(gate);
    const auto found = channels.find(channel);
    if (found == channels.end()) return {};
    return found->second.account;
}

std::string LiveChannels::SessionOf(int channel) const {
    std::lock_guard lock(gate);
    const auto found = channels.find(channel);
    return found == channels.end() ? "" : found->second.session;
}

void LiveChannels::Forget(int channel) {
    std::unique_lock lock(gate);
    const auto ended = End(channels.find(channel), "");
    lock.unlock();
    TellClosed(ended);
}

/// An empty `why` means that the phone has disconnected.
std::optional<LiveChannels::Ended> LiveChannels::End(Channels::iterator channel, const std::string& why) {
    if (channel == channels.end()) return {};
    Ended ended{channel->second.account, channel->first};
    if (!why.empty()) channel->second.peer.close(why);
    byAccount.erase(ended.account);
    channels.erase(channel);
    return ended;
}

void LiveChannels::TellClosed(const std::optional<Ended>& ended) const {
    if (!ended) return;
    for (const auto& listener : listeners) listener(ended->account, ended->channel);
}

void LiveChannels::Tell(const std::string& account, const std::string& text) {
    std::lock_guard lock(gate);
    const auto known = byAccount.find(account);
    if (known != byAccount.end()) channels.at(known->second).peer.send(text);
}

void LiveChannels::Answer(int channel, const std::string& text) {
    std::lock_guard lock(gate);
    const auto found = channels.find(channel);
    if (found != channels.end()) found->second.peer.send(text);
}

bool LiveChannels::IsOnline(const std::string& account) const {
    std::lock_guard lock(gate);
    return byAccount.contains(account);
}

void LiveChannels::CloseSession(const std::string& account, const std::string& session, const std::string& why) {
    CloseIf(
        account, [&](const Channel& channel) { return channel.session == session; }, why);
}
void LiveChannels::CloseAccount(const std::string& account, const std::string& why) {
    CloseIf(
        account, [](const Channel&) { return true; }, why);
}

template <class Test>
void LiveChannels::CloseIf(const std::string& account, Test test, const std::string& why) {
    std::unique_lock lock(gate);
    const auto known = byAccount.find(account);
    const auto channel = known == byAccount.end() ? channels.end() : channels.find(known->second);
    if (channel == channels.end() || !test(channel->second)) return;
    const auto ended = End(channel, why);
    lock.unlock();
    TellClosed(ended);
}

}  // namespace Vorlane
