#pragma once
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/Json.h"

namespace Vorlane {

/// What a phone says: {"do":"join","id":3,…}. Only for as long as somebody hears it.
struct LiveMessage {
    int channel;
    const std::string& account;
    JsonView fields;

    /// None when a field is of the wrong kind.
    template <class Record>
    std::optional<Record> Read() const {
        Record record{};
        if (!fields.IsObject() || !JsonDetail::Read(fields, record)) return {};
        return record;
    }
    /// What its answer names in "re"; 0 when none is wanted.
    int64_t Number() const { return fields["id"].Integer().value_or(0); }
};

/// The open live channels, one an account. Messages come and go without the store: nothing here waits for the disk.
///
///     live.Hear("search", [this](const LiveMessage& message) { … live.Answer(message.channel, …); });
///     live.HearClosed([this](const std::string& account, int channel) { … });
///
/// Whoever hears is called from any thread and with no lock held; messages of one channel come one after another. What
/// needs the store goes through Server::DoLater. Everybody is named before the first channel opens.
class LiveChannels {
public:
    /// Both are called while others wait: they only note what is to be sent.
    struct Peer {
        std::function<void(std::string text)> send;
        std::function<void(std::string why)> close;
    };

    void Hear(std::string what, std::function<void(const LiveMessage&)> topic);
    /// However a channel ends. Told after its last message, so it may be told twice. Closing a channel tells it at
    /// once: don't hold a lock then that the listener takes.
    void HearClosed(std::function<void(const std::string& account, int channel)> listener);

    /// Closes the account's older channel. The number names this one from now on.
    int Open(std::string account, std::string session, Peer peer);
    void Receive(int channel, std::string_view text);
    /// The phone has gone: nothing is told any more.
    void Forget(int channel);

    void Tell(const std::string& account, const std::string& text);
    void Answer(int channel, const std::string& text);
    bool IsOnline(const std::string& account) const;
    bool IsOpen(int channel) const { return AccountOf(channel).has_value(); }
    /// Each phone has its own; empty for a closed channel.
    std::string SessionOf(int channel) const;
    void CloseSession(const std::string& account, const std::string& session, const std::string& why);
    void CloseAccount(const std::string& account, const std::string& why);

private:
    struct Channel {
        std::string account, session;
        Peer peer;
    };
    using Channels = std::unordered_map<int, Channel>;
    struct Ended {
        std::string account;
        int channel;
    };

    template <class Test>
    void CloseIf(const std::string& account, Test test, const std::string& why);
    std::optional<std::string> AccountOf(int channel) const;
    std::optional<Ended> End(Channels::iterator channel, const std::string& why);
    void TellClosed(const std::optional<Ended>& ended) const;

    std::map<std::string, std::function<void(const LiveMessage&)>, std::less<>> topics;
    std::vector<std::function<void(const std::string&, int)>> listeners;
    mutable std::mutex gate;
    Channels channels;
    std::unordered_map<std::string, int> byAccount;
    int last = 0;
};

}  // namespace Vorlane
