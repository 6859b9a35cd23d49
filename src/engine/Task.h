#pragma once
// Work that takes longer than a call.
//
//     Task<bool> WalletService::RefreshAsync() {            // a member or free function that returns a Task
//         auto reply = co_await Backend::Call(…);           // runs at once up to its first real wait
//         co_return reply.ok;                               // and goes on on the main thread
//     }
//     RefreshAsync();                                       // not awaited: a failure is logged, never a crash
//
// A task may have several awaiters; exceptions travel to them. An awaited task that is already done goes on at once.
#include "engine/TaskDetail.h"
