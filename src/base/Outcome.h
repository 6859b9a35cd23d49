#pragma once
// Result of a call to the server. Services pass it on, windows turn it into a message, lists into their state.

#include <string>
#include <utility>

namespace Vorlane {

struct Outcome {
    enum End {
        Done,
        Refused,  // `code` says why
        Offline,  // no answer or a server error: try again later
        Stale     // the account has changed since: ignore the result silently
    };
    End end = Done;
    std::string code;  // lower-case words, compared exactly; empty unless refused, or the phone's disk is full

    static Outcome Refusal(std::string code) { return {Refused, std::move(code)}; }
    /// Treated like an outage, but the player can fix it.
    static Outcome FullDisk() { return {Offline, "disk_full"}; }
    bool IsFullDisk() const { return *this == FullDisk(); }
    explicit operator bool() const { return end == Done; }
    bool operator==(const Outcome&) const = default;
};

/// A call's outcome and its value, which counts only when the outcome is good.
///
///     if (auto wallet = co_await Backend::Call<WalletState>("wallet_read")) Show(*wallet);
template <class T>
struct Reply {
    Outcome outcome;
    T value{};

    Reply() = default;
    Reply(T value) : value(std::move(value)) {}
    Reply(Outcome outcome) : outcome(std::move(outcome)) {}
    explicit operator bool() const { return bool(outcome); }
    T& operator*() { return value; }
    const T& operator*() const { return value; }
    T* operator->() { return &value; }
    const T* operator->() const { return &value; }
};

}  // namespace Vorlane
