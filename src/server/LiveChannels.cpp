#include "server/LiveChannels.h"

#include <algorithm>

namespace Vorlane {

int LiveChannels::Open(std::string account, std::string session, Peer peer) {
    CloseAccount(account, "replaced");
    std::lock_guard lock(gate);
    channels[++last] = {std::move(account), std::move(session), std::move(peer)};
    return last;
}

void LiveChannels::Forget(int channel) {
    std::lock_guard lock(gate);
    channels.erase(channel);
}

void LiveChannels::Tell(const std::string& account, const std::string& text) {
    std::lock_guard lock(gate);
    for (auto& [number, channel] : channels)
        if (channel.account == account) channel.peer.send(text);
}

void LiveChannels::Answer(int channel, const std::string& text) {
    std::lock_guard lock(gate);
    const auto found = channels.find(channel);
    if (found != channels.end()) found->second.peer.send(text);
}

bool LiveChannels::IsOnline(const std::string& account) const {
    std::lock_guard lock(gate);
    return std::ranges::any_of(channels, [&](auto& entry) { return entry.second.account == account; });
}

template <class Test>
void LiveChannels::CloseWhere(Test test, const std::string& why) {
    std::lock_guard lock(gate);
    std::erase_if(channels, [&](auto& entry) {
        if (!test(entry.second)) return false;
        entry.second.peer.close(why);
        return true;
    });
}

void LiveChannels::CloseSession(const std::string& session, const std::string& why) {
    CloseWhere([&](const Channel& channel) { return channel.session == session; }, why);
}
void LiveChannels::CloseAccount(const std::string& account, const std::string& why) {
    CloseWhere([&](const Channel& channel) { return channel.account == account; }, why);
}

}  // namespace Vorlane
