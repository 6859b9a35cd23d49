#pragma once
#include "backend/BackendSession.h"
#include "backend/ServerLink.h"
#include "base/Outcome.h"
#include "engine/World.h"

namespace Vorlane {

/// Caches one thing that the server stores: a wallet, a collection, the friends. Screens read `Current` and listen to
/// `Changed` instead of asking the server. Cleared when the account changes.
///
///     class Wallet : public Service<WalletState> {
///         Task<Reply<WalletState>> Read() override { return Backend::Call<WalletState>("wallet_read"); }
///     };
///     The<Wallet>().Refresh();
template <class State>
class Service : public Tracked {
public:
    Service() { The<BackendSession>().AccountChanged.Add(this, &Service::ClearState); }

    const State& Current() const { return current; }
    bool Loaded() const { return loaded; }
    Event<> Changed;

    /// Reads it from the server. Callers share a read that is already running.
    Task<Outcome> Refresh() {
        if (!refresh.Valid() || refresh.Done()) refresh = ReadNewest();
        return refresh;
    }
    /// For a player's retry: first checks whether the server is back. `Read` mustn't do that, since others wait for it.
    Task<Outcome> RefreshForPlayer() {
        co_await The<ServerLink>().CheckNow();
        co_return co_await Refresh();
    }
    /// After another call has changed the data: a read that is already running may have missed it.
    Task<Outcome> ReadAgain() {
        const auto before = refresh;
        if (before.Valid() && !before.Done()) co_await before.Ended();
        co_return co_await Refresh();
    }

protected:
    virtual Task<Reply<State>> Read() = 0;
    /// The account changed. `Current` is already empty.
    virtual void OnAccountChanged() {}

    /// Replaces the whole state with what a call returned.
    void Put(State state) {
        loaded = true;
        Edit([&](State& mine) { mine = std::move(state); });
    }
    /// Changes a part of the state.
    template <class Change>
    void Edit(Change change) {
        ++writes;
        change(current);
        Changed();
    }
    /// Grows with every change, so that a call can detect a change made while it ran.
    int Writes() const { return writes; }

private:
    Task<Outcome> ReadNewest() {
        for (;;) {
            const int before = writes;
            auto reply = co_await Read();
            if (!reply) co_return reply.outcome;
            // The state changed during the read, so the answer may be older: read again.
            if (writes != before) continue;
            Put(std::move(*reply));
            co_return Outcome();
        }
    }

    void ClearState() {
        refresh = {};
        loaded = false;
        Edit([](State& mine) { mine = {}; });
        OnAccountChanged();
    }

    State current{};
    Task<Outcome> refresh;
    int writes = 0;
    bool loaded = false;
};

}  // namespace Vorlane
