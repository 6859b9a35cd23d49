#pragma once
#include <functional>
#include <string>

#include "protocol/MatchPlay.h"

namespace Vorlane {

/// Sends messages to the two phones of a match. Nothing is sent to the computer or to a disconnected phone.
struct Phones {
    std::function<void(int slot, OnlineOp op, const std::string& body)> send;

    template <class Record>
    void Send(int slot, OnlineOp op, const Record& record) const {
        send(slot, op, ToJson(record));
    }
    void Send(int slot, OnlineOp op) const { send(slot, op, "{}"); }

    template <class... Record>
    void SendToBoth(OnlineOp op, const Record&... record) const {
        for (int slot : {0, 1}) Send(slot, op, record...);
    }
};

}  // namespace Vorlane
