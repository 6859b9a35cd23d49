#pragma once
#include <functional>
#include <map>
#include <mutex>
#include <string>

namespace Vorlane {

/// The open live channels, one an account. Their functions are called while others wait, from any thread: they only
/// note what is to be sent.
class LiveChannels {
public:
    struct Peer {
        std::function<void(std::string text)> send;
        std::function<void(std::string why)> close;
    };

    /// Closes the account's older channel. The number names this one from now on.
    int Open(std::string account, std::string session, Peer peer);
    /// The phone has gone: nothing is told any more.
    void Forget(int channel);

    void Tell(const std::string& account, const std::string& text);
    void Answer(int channel, const std::string& text);
    bool IsOnline(const std::string& account) const;
    void CloseSession(const std::string& session, const std::string& why);
    void CloseAccount(const std::string& account, const std::string& why);

private:
    struct Channel {
        std::string account, session;
        Peer peer;
    };
    template <class Test>
    void CloseWhere(Test test, const std::string& why);

    mutable std::mutex gate;
    std::map<int, Channel> channels;
    int last = 0;
};

}  // namespace Vorlane
