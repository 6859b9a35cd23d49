/*
 * Carries out an operator's command on a player's account, either directly on a Server or through
 * a Unix socket in the data folder. On the server's side, a connection brings one command as a
 * line of JSON, gets one line back and is closed. Commands run right in the callbacks of the
 * io_context, so with a single thread they are carried out one after another. Send() is the other
 * end: it blocks until the reply has come, and throws if the connection fails.
 */
#include "server_program/OperatorCommands.h"

#include <boost/asio/buffer.hpp>
#include <boost/asio/read_until.hpp>
#include <boost/asio/write.hpp>
#include <filesystem>

#include "base/Failure.h"
#include "server/Accounts.h"
#include "server/RunningMatches.h"
#include "server/Server.h"

namespace Vorlane {
namespace {

using Protocol = boost::asio::local::stream_protocol;

constexpr size_t LongestMessage = 1024;

Protocol::endpoint SocketIn(const Files::Path& data) {
    return (data / "operator").string();
}

/// One connection to the socket. Messages are JSON texts, each on a line.
struct Visit {
    explicit Visit(Protocol::socket socket) : socket(std::move(socket)) {}

    Protocol::socket socket;
    std::string text;
};

}  // namespace

// If both names are given, deletion wins. The account is first looked up by its folded name; when
// there is none, the failure prepared here is returned and nothing is changed.
OperatorReply CarryOut(Server& server, const OperatorCommand& command) {
    const std::string& name = command.deletes.empty() ? command.renames : command.deletes;
    OperatorReply reply{false, "nobody is called " + name};
    std::string account;
    server.Do([&](Work& work) {
        account =
            work.store.Value<std::string>("SELECT id FROM accounts WHERE name_folded = ?", FoldName(name)).value_or("");
    });
    if (account.empty()) return reply;
    if (!command.deletes.empty()) server.Matches().Quit(account);  // its opponent needn't wait
    server.Do([&](Work& work) {
        if (!command.deletes.empty()) {
            DeleteAccount(work, account);
            reply = {true, name + " is deleted"};
        } else {
            GiveNewName(work, account);
            reply = {true, name + " is now called " + NameOf(work, account)};
        }
    });
    return reply;
}

/// The server goes on after an error, such as a full disk; the operator is told.
static OperatorReply TryToCarryOut(Server& server, const OperatorCommand& command) {
    // An exception that left the callback would close the connection without a reply, and Send()
    // would throw at the other end.
    try {
        return CarryOut(server, command);
    } catch (...) {
        return {false, "nothing is changed: " + MessageOf(std::current_exception())};
    }
}

OperatorSocket::OperatorSocket(Server& server, boost::asio::io_context& context, const Files::Path& data)
    : server(server), acceptor(context), pause(context) {
    // bind() fails if the file exists. It can be removed because Serve() has locked the folder
    // before, so it doesn't belong to another running server.
    std::filesystem::remove(SocketIn(data).path());  // left by a server that was killed
    acceptor.open();
    acceptor.bind(SocketIn(data));
    // Done before listen(), since connections are refused until then: nobody can get in while the
    // file still has its default permissions.
    std::filesystem::permissions(SocketIn(data).path(), std::filesystem::perms::owner_all);
    acceptor.listen();
    Accept();
}

void OperatorSocket::Accept() {
    acceptor.async_accept([this](auto failed, Protocol::socket socket) {
        if (failed) {  // for example because no file is free
            pause.expires_after(std::chrono::milliseconds(100));
            return pause.async_wait([this](auto) { Accept(); });
        }
        const auto visit = std::make_shared<Visit>(std::move(socket));
        boost::asio::async_read_until(
            visit->socket, boost::asio::dynamic_buffer(visit->text, LongestMessage), '\n',
            [this, visit](auto cut, size_t) {
                const auto command = cut ? std::nullopt : FromJson<OperatorCommand>(visit->text);
                // Letting go of the visit closes its connection. A message without a line end
                // within LongestMessage bytes ends here too, since the read then fails.
                if (!command || !command->Given()) return;
                visit->text = ToJson(TryToCarryOut(server, *command)) + "\n";
                // The callback holds the visit because the buffer only points to its text, which
                // must live until all of it is written.
                boost::asio::async_write(visit->socket, boost::asio::buffer(visit->text), [visit](auto, size_t) {});
            });
        // Doesn't wait for the visitor's message, so a silent one doesn't keep others out.
        Accept();
    });
}

OperatorReply OperatorSocket::Send(const Files::Path& data, const OperatorCommand& command) {
    boost::asio::io_context context;
    Protocol::socket socket(context);
    socket.connect(SocketIn(data));
    boost::asio::write(socket, boost::asio::buffer(ToJson(command) + "\n"));
    std::string reply;
    boost::asio::read_until(socket, boost::asio::dynamic_buffer(reply, LongestMessage), '\n');
    // A reply that can't be parsed counts as not done, with an empty text.
    return FromJson<OperatorReply>(reply).value_or(OperatorReply{});
}

}  // namespace Vorlane
