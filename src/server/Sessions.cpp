/*
 * Signs phones in and out, and gives them pairs of signed tokens. Both ways to sign in find or
 * create an account and end in OpenSession, which stores a session with the hash of its refresh
 * token. Refresh replaces the pair and remembers the hash of the token it was given, so that a
 * phone which lost the reply can ask again for a short time. Ending a session deletes its row in
 * the transaction, and closes its live channels only after the commit.
 */
#include "server/Sessions.h"

#include "base/Hash.h"
#include "server/Accounts.h"
#include "server/Procedures.h"
#include "server/RunningMatches.h"
#include "server/Topics.h"

namespace Vorlane {
namespace {

// An access token lasts an hour. A session lasts 60 days from its last refresh, since each refresh
// sets its end anew.
constexpr int64_t AccessLife = 60 * 60, RefreshLife = 60 * GameDay::Seconds;
constexpr int MostSessions = 10;                       // of an account: more than anybody has phones
constexpr int64_t LostReplyGrace = 60;                 // seconds for which the previous refresh token still works
constexpr Attempts::Limit NewAccounts{2000, 60 * 60};  // a school or a whole mobile network has one address

std::string SignToken(Caller& caller, const std::string& account, const std::string& session, const char* kind,
                      int64_t life) {
    caller.secretAnswer = true;
    return caller.tokens.Sign({account, NameOf(caller, account), caller.now + life, session, kind});
}

// Doesn't store the refresh token: the caller must write its hash to the session, or the next
// Refresh would refuse it.
SessionTokens SignPair(Caller& caller, const std::string& account, const std::string& session) {
    // Never set back: once a clock that was behind is corrected, the account would look unused.
    caller.store.Run("UPDATE accounts SET seen = max(seen, ?) WHERE id = ?", caller.now, account);
    return {.access = SignToken(caller, account, session, "access", AccessLife),
            .refresh = SignToken(caller, account, session, "refresh", RefreshLife)};
}

// Takes a GUID with or without the prefix. DeviceKey hashes the id as sent, so the two forms of
// one GUID are different devices.
bool IsDeviceId(std::string_view id) {
    if (id.starts_with("vorl-")) id.remove_prefix(5);
    return IsGuid(id);
}

/// Signs in to `account`. Without one, creates it if `create` is set, and links it to the credential with `link`.
template <class Link>
SessionTokens SignIn(Caller& caller, std::optional<std::string> account, bool create, Link link) {
    const bool isNew = !account;
    if (isNew) {
        if (!create) throw Refusal{"unknown", 404};
        // Counts new accounts only, so players who already have one can sign in from a crowded
        // address. It comes before CreateAccount, so a refused call creates nothing.
        if (!caller.address.empty()) caller.RefuseTooMany({{"new accounts " + caller.address, NewAccounts}});
        account = CreateAccount(caller);
        link(*account);
    }
    SessionTokens reply = OpenSession(caller, *account);
    reply.created = isNew;
    return reply;
}

/// A device that was unlinked: otherwise the phone would create a new account and upload the old profile to it.
void RefuseIfDismissed(Caller& caller, const std::string& device) {
    // Three outcomes: without a row the value is empty and the device may go on; a row with a null
    // account gives 1, "deleted"; a row with an account gives 0, "signed_out".
    const auto deleted = caller.store.Value<int>("SELECT account IS NULL FROM dismissed_devices WHERE id = ?", device);
    if (deleted) throw Refusal{*deleted ? "deleted" : "signed_out", 404};
}

/// Inside the game, a damaged store was replaced: the phone begins a new account with the profile that it still has.
bool WasReplaced(Caller& caller) {
    return caller.store.Value<int>("SELECT 1 FROM settings WHERE key = ?", StoreReplacedKey).has_value();
}

SessionTokens SignInWithDevice(Caller& caller, const DeviceSignIn& call) {
    if (!IsDeviceId(call.id)) throw Refusal{"invalid"};
    const std::string device = DeviceKey(call.id);
    const auto known = caller.store.Value<std::string>("SELECT account FROM devices WHERE id = ?", device);
    if (!known) RefuseIfDismissed(caller, device);
    // A phone that names an account expects to find it again, so it is refused instead of getting
    // a new, empty one.
    if (!known && !call.account.empty() && !WasReplaced(caller)) throw Refusal{"unknown", 404};
    return SignIn(caller, known, call.create, [&](const std::string& account) {
        caller.store.Run("INSERT INTO devices VALUES (?, ?)", device, account);
    });
}

SessionTokens SignInWithGoogle(Caller& caller, const GoogleSignInCall& call) {
    const GoogleIdentity identity = CheckGoogleToken(caller, call.id_token);
    return SignIn(caller, AccountOfGoogle(caller, identity), call.create, [&](const std::string& account) {
        caller.store.Run("UPDATE accounts SET google_id = ?, google_proves = 1 WHERE id = ?", identity.id, account);
    });
}

SessionTokens Refresh(Caller& caller, const RefreshCall& call) {
    const auto claims = caller.tokens.Verify(call.refresh, "refresh", caller.now);
    if (!claims) throw Refusal{"ended", 401};
    // A valid signature isn't enough: the row is gone once the session was signed out or pushed
    // out by newer ones.
    const auto session = caller.store.Row<std::string, std::string, std::string, int64_t>(
        "SELECT account, refresh_hash, previous_hash, rotated FROM sessions WHERE sid = ?", claims->sid);
    if (!session) throw Refusal{"ended", 401};
    const auto& [account, current, previous, rotated] = *session;
    const std::string hash = Sha256(call.refresh);
    // After a rotation at second 1000, the previous token works up to and including second 1060.
    const bool replyLost = hash == previous && caller.now <= rotated + LostReplyGrace;
    if (hash != current && !replyLost) throw Refusal{"ended", 401};

    const SessionTokens reply = SignPair(caller, account, claims->sid);
    // A repeat keeps the old time of rotation, so it can't prolong the grace: asked again at 1030,
    // the previous token still ends after 1060, not 1090. The pair from the lost reply is
    // replaced, and its refresh token no longer works.
    caller.store.Run("UPDATE sessions SET refresh_hash = ?, previous_hash = ?, rotated = ?, expires = ? WHERE sid = ?",
                     Sha256(reply.refresh), hash, replyLost ? rotated : caller.now, caller.now + RefreshLife,
                     claims->sid);
    return reply;
}

/// Without `session`, all phones of the account.
void CloseSessions(Work& work, const std::string& account, const std::string& session = {}) {
    // Copies the account and session, because the job runs after this function has returned.
    work.AfterCommit([&live = work.live, &matches = work.matches, account, session] {
        matches.ForgetPhone(account, session);
        live.CloseAccount(account, "signed_out", session);
    });
}

Nothing SignOut(Caller& caller, const SignOutCall& call) {
    auto claims = caller.tokens.Verify(call.access, "access", caller.now);
    // The access token has often expired by now; the refresh token names the same session. If
    // neither is valid, the phone gets the same answer and nothing changes.
    if (!claims) claims = caller.tokens.Verify(call.refresh, "refresh", caller.now);
    if (!claims) return {};
    caller.store.Run("DELETE FROM sessions WHERE sid = ?", claims->sid);
    CloseSessions(caller, claims->uid, claims->sid);
    return {};
}

}  // namespace

void AddSessions(Procedures& procedures) {
    // These calls need no open session: they bring a credential or token that the procedure checks
    // itself.
    constexpr auto anybody = Procedures::Access::Anybody;
    procedures.Add("sign_in_device", &SignInWithDevice, anybody);
    procedures.Add("sign_in_google", &SignInWithGoogle, anybody);
    procedures.Add("refresh", &Refresh, anybody);
    procedures.Add("sign_out", &SignOut, anybody);
}

SessionTokens OpenSession(Caller& caller, const std::string& account) {
    // Makes room for the new session: of ten, OFFSET 9 skips the nine refreshed last and the
    // oldest is deleted. LIMIT -1 means no limit in SQLite, which accepts OFFSET only after a
    // LIMIT.
    caller.store.Run(
        "DELETE FROM sessions WHERE sid IN "
        "(SELECT sid FROM sessions WHERE account = ? ORDER BY rotated DESC LIMIT -1 OFFSET ?)",
        account, MostSessions - 1);
    const std::string session = caller.random.Hex(32);
    const SessionTokens reply = SignPair(caller, account, session);
    caller.store.Run("INSERT INTO sessions (sid, account, refresh_hash, rotated, expires) VALUES (?, ?, ?, ?, ?)",
                     session, account, Sha256(reply.refresh), caller.now, caller.now + RefreshLife);
    return reply;
}

void EndSessions(Work& work, const std::string& account) {
    work.store.Run("DELETE FROM sessions WHERE account = ?", account);
    CloseSessions(work, account);
}

std::string DeviceKey(const std::string& deviceId) {
    return Sha256(deviceId);
}

void LinkDevice(Caller& caller, const std::string& account, const std::string& deviceId) {
    if (!IsDeviceId(deviceId)) return;
    // An unknown device is inserted. A known one moves to the account only if it belongs to the
    // caller's; otherwise the row stays as it is, without an error.
    caller.store.Run(
        "INSERT INTO devices VALUES (?, ?) ON CONFLICT DO UPDATE SET account = excluded.account WHERE account = ?",
        DeviceKey(deviceId), account, caller.account);
}

}  // namespace Vorlane
