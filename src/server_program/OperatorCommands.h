#pragma once
// What an operator can do to a player's account: "vorlane-server --data DIR --delete-account NAME". If a server is
// running in that folder, it gets the command through a socket there and carries it out.

#include <boost/asio/io_context.hpp>
#include <boost/asio/local/stream_protocol.hpp>
#include <boost/asio/steady_timer.hpp>
#include <string>

#include "base/Files.h"
#include "base/Json.h"

namespace Vorlane {

class Server;

struct OperatorCommand {
    std::string deletes, renames;  // the name of an account, in one of them

    bool Given() const { return !deletes.empty() || !renames.empty(); }
    VORLANE_RECORD(deletes, renames)
};

struct OperatorReply {
    bool done = false;
    std::string text;

    VORLANE_RECORD(done, text)
};

OperatorReply CarryOut(Server& server, const OperatorCommand& command);

/// Accepts commands while the server runs.
class OperatorSocket {
public:
    OperatorSocket(Server& server, boost::asio::io_context& context, const Files::Path& data);

    /// Sends a command to the server that uses this folder, and waits for its reply.
    static OperatorReply Send(const Files::Path& data, const OperatorCommand& command);

private:
    void Accept();

    Server& server;
    boost::asio::local::stream_protocol::acceptor acceptor;
    boost::asio::steady_timer pause;  // after a failure
};

}  // namespace Vorlane
