#pragma once
#include "backend/BackendSession.h"
#include "backend/ServerLink.h"
#include "base/Outcome.h"
#include "engine/World.h"

namespace Vorlane {

/// What the game knows of one thing that the server keeps: a wallet, a collection, the friends. Screens read `Current`
/// and listen to `Changed`; nobody else asks the server for it. Everything is forgotten when the account changes.
///
///     class Wallet : public Service<WalletState> {
///         Task<Reply<WalletState>> Read() override { return Backend::Call<WalletState>("wallet_read"); }
///     };
///     The<Wallet>().Refresh();
template <class State>
class Service : public Tracked {
public:
    Service() { The<BackendSession>().AccountForgotten.Add(this, &Service::ForgetAccount); }

    const State& Current() const { return current; }
    bool Loaded() const { return loaded; }
    Event<> Changed;

    /// Reads it anew. Whoever asks while a read is under way gets that one's end.
    Task<Outcome> Refresh() {
        if (!refresh.Valid() || refresh.Done()) refresh = ReadNewest();
        return refresh;
    }
    /// For a player who tries again, where the read itself mustn't insist: others wait for it during an outage.
    Task<Outcome> RefreshForPlayer() {
        co_await The<ServerLink>().AskAgain();
        co_return co_await Refresh();
    }
    /// For what another call has just changed: a read under way may have missed it.
    Task<Outcome> ReadAgain() {
        const auto before = refresh;
        if (before.Valid() && !before.Done()) co_await before.Ended();
        co_return co_await Refresh();
    }

protected:
    virtual Task<Reply<State>> Read() = 0;
    /// The account is gone. `Current` is empty already.
    virtual void Forgotten() {}

    /// The whole state, as a call has just answered it.
    void Put(State state) {
        loaded = true;
        Edit([&](State& mine) { mine = std::move(state); });
    }
    /// A part of it that a call has changed.
    template <class Change>
    void Edit(Change change) {
        ++writes;
        change(current);
        Changed();
    }
    /// Grows with every change: for calls that must know whether another one came first.
    int Writes() const { return writes; }

private:
    Task<Outcome> ReadNewest() {
        for (;;) {
            const int before = writes;
            auto reply = co_await Read();
            if (!reply) co_return reply.outcome;
            // An answer older than the last write is dropped, and asked for again: nobody else would.
            if (writes != before) continue;
            Put(std::move(*reply));
            co_return Outcome();
        }
    }

    void ForgetAccount() {
        refresh = {};
        loaded = false;
        Edit([](State& mine) { mine = {}; });
        Forgotten();
    }

    State current{};
    Task<Outcome> refresh;
    int writes = 0;
    bool loaded = false;
};

}  // namespace Vorlane
