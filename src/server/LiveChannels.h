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

struct Work;
using StoreWork = std::function<void(Work&)>;

/// A message from a phone: {"do":"join","id":3,…}. Valid only during the callback.
struct LiveMessage {
    int channel;
    const std::string& account;
    JsonView fields;
    StoreWork& storeWork;  // set it when the message needs the store: one transaction, soon after the callback

    /// None when a field has the wrong type.
    template <class Record>
    std::optional<Record> Read() const {
        Record record{};
        if (!fields.IsObject() || !JsonDetail::Read(fields, record)) return {};
        return record;
    }
    /// The request's number, which its answer repeats in "re"; 0 when no answer is wanted.
    int64_t Number() const { return fields["id"].Integer().value_or(0); }
};

/// The open live channels, at most one per account. Nothing here waits for the store or the disk.
///
///     live.OnMessage("search", [this](const LiveMessage& message) { … live.Send(message.channel, …); });
///     live.OnClosed([this](const std::string& account, int channel) { … });
///
/// Callbacks run on any thread, with no lock held; messages of one channel come one after another. Register all
/// callbacks before the first channel opens.
class LiveChannels {
public:
    /// Both are called under a lock: they must only queue what is to be sent.
    struct Peer {
        std::function<void(std::string text)> send;
        std::function<void(std::string why)> close;
        std::string address = {};  // identifies the phone's network for limits, as in Server::Handle
    };

    /// `action` is the message's "do" field.
    void OnMessage(std::string action, std::function<void(const LiveMessage&)> callback);
    /// The callback runs at least once for each closed channel, the last time after the channel's last message. The
    /// functions below that close a channel call it, so don't call them while you hold a lock that the callback takes.
    void OnClosed(std::function<void(const std::string& account, int channel)> callback);

    /// Closes the account's previous channel. Returns the number of the new one.
    int Open(std::string account, std::string session, Peer peer);
    /// Returns what the message needs from the store, if anything.
    StoreWork Receive(int channel, std::string_view text);
    /// For a phone that has disconnected: doesn't call Peer::close.
    void Remove(int channel);

    /// Does nothing when the account is offline or the channel is closed.
    void Send(const std::string& account, const std::string& text);
    void Send(int channel, const std::string& text);
    bool IsOnline(const std::string& account) const;
    /// Whether another phone than that of `session` has the channel.
    bool IsOnlineElsewhere(const std::string& account, const std::string& session) const;
    bool IsOpen(int channel) const { return AccountOf(channel).has_value(); }
    /// The session that opened the channel, different for each phone; empty for a closed channel.
    std::string SessionOf(int channel) const;
    std::string AddressOf(int channel) const;
    /// With `session`, only if that session has opened the channel.
    void CloseAccount(const std::string& account, const std::string& why, const std::string& session = {});

private:
    struct Channel {
        std::string account, session;
        Peer peer;
    };
    using Channels = std::unordered_map<int, Channel>;
    struct Closed {
        std::string account;
        int channel;
    };

    std::optional<std::string> AccountOf(int channel) const;
    std::optional<Closed> Close(Channels::iterator channel, const std::string& why);
    void NotifyClosed(const std::optional<Closed>& closed) const;

    std::map<std::string, std::function<void(const LiveMessage&)>, std::less<>> messageCallbacks;  // by action
    std::vector<std::function<void(const std::string&, int)>> closedCallbacks;
    mutable std::mutex mutex;
    Channels channels;
    std::unordered_map<std::string, int> byAccount;
    int lastChannel = 0;
};

}  // namespace Vorlane
