#pragma once
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "protocol/Social.h"
#include "referee/ScriptedPlayer.h"
#include "server/Work.h"

namespace Vorlane {

class Server;

/// A simulated opponent for tests and scripts, on its own live channel.
class ScriptedOpponent {
public:
    /// With `match`, it joins that match. With `user` alone, that player comes online and accepts the next challenge,
    /// or declines it when the script begins with "decline". With neither, a new player searches for a ranked match.
    struct Call {
        std::string user, match;
        std::string script;  // see ScriptedPlayer

        VORLANE_RECORD(user, match, script)
    };
    ScriptedOpponent(Server& server, Call call);
    ~ScriptedOpponent();

    void Tick(double now);
    bool Done() const { return done; }

private:
    std::string ChooseAccount(Work& work) const;
    void Connect();
    void Search();
    void Join();
    void Receive(const std::string& text);
    void ReceiveNotice(const Notice& notice);
    template <class Record>
    void Send(const char* what, Record record);

    Server& server;
    Call call;
    std::string account;
    ScriptedPlayer player;
    int channel = 0;
    std::optional<double> reconnectAt;
    bool done = false;

    std::mutex mutex;  // guards `received`, which any thread may fill
    std::vector<std::string> received;
};

}  // namespace Vorlane
