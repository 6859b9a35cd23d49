/*
 * Creates, renames and deletes accounts and links them to an e-mail address, a Google identity and
 * a picture. The procedures registered in AddAccounts act on caller.account and throw their
 * refusals before they write to the store. A Google token passes CheckGoogleToken before its
 * identity is compared or stored. A name fills two columns, one for display and a folded one for
 * comparison, which must change together. An account with a long history is deleted in several
 * transactions: Delete throws LongHistory, DeleteSomeHistory trims the tables, and the deletion
 * starts again.
 */
#include "server/Accounts.h"

#include <algorithm>

#include "base/Text.h"
#include "protocol/Credentials.h"
#include "protocol/NameRules.h"
#include "server/Inbox.h"
#include "server/Procedures.h"
#include "server/RunningMatches.h"
#include "server/Sessions.h"
#include "server/Topics.h"

namespace Vorlane {
namespace {

// "taken" tells that somebody plays with this e-mail address.
constexpr Attempts::Limit TakenEmails{5, 60 * 60}, TakenEmailsOfAddress{200, 60 * 60};  // a mobile network has one

/// Rows that pile up in years of play: how to tell that an account has more than a few, and how to remove a few.
constexpr int HistoryStep = 50;
// Each pair is a check and a deletion for the same rows, with ?1 as the account and ?2 as
// HistoryStep. The deletion must remove what the check finds, or the restarts after LongHistory
// would never end. Matches stay, as they may have another player: nullif empties only the column
// that holds this account.
constexpr const char* History[][2] = {
    {"SELECT 1 FROM ledger WHERE account = ?1 LIMIT 1 OFFSET ?2",
     "DELETE FROM ledger WHERE id IN (SELECT id FROM ledger WHERE account = ?1 LIMIT ?2)"},
    {"SELECT 1 FROM requests WHERE account = ?1 LIMIT 1 OFFSET ?2",
     "DELETE FROM requests WHERE account = ?1 AND (kind, request_id) IN "
     "(SELECT kind, request_id FROM requests WHERE account = ?1 LIMIT ?2)"},
    {"SELECT 1 FROM matches WHERE first = ?1 OR second = ?1 LIMIT 1 OFFSET ?2",
     "UPDATE matches SET first = nullif(first, ?1), second = nullif(second, ?1) WHERE id IN "
     "(SELECT id FROM matches WHERE first = ?1 OR second = ?1 LIMIT ?2)"}};

// Draws eight random digits until the name is free. It is looked up in name_folded as it is, and
// CreateAccount and GiveNewName store it there unfolded, so GeneratedName has to be a text that
// FoldName leaves unchanged.
std::string UnusedName(Work& work) {
    for (;;) {
        std::string name(GeneratedName);
        for (int i = 0; i < 8; ++i) name += char('0' + work.random.Below(10));
        if (!work.store.Value<int>("SELECT 1 FROM accounts WHERE name_folded = ?", name)) return name;
    }
}

// The devices are noted in dismissed_devices first, because the second statement removes the rows
// that the first one reads. OR IGNORE lets a device pass that is noted already.
void UnlinkDevices(Work& work, const std::string& account, const std::string& exceptDevice) {
    work.store.Run(
        "INSERT OR IGNORE INTO dismissed_devices SELECT id, account FROM devices WHERE account = ? AND id <> ?",
        account, exceptDevice);
    work.store.Run("DELETE FROM devices WHERE account = ? AND id <> ?", account, exceptDevice);
}

bool IsName(const std::string& name) {
    // The limits count UTF-16 units, not bytes or letters: a character beyond U+FFFF counts as
    // two.
    const size_t units = Utf16(name).size();
    return units >= NameMinLength && units <= NameMaxLength && HasNameLettersOnly(name);
}

/// Opponents' phones load this picture, so only known hosts are allowed.
bool IsAvatarAddress(const ServerSettings& settings, const std::string& url) {
    constexpr std::string_view scheme = "https://";
    if (!url.starts_with(scheme)) return false;
    // For "pics.test/a.png" after the scheme, the slash is at 8 + 9 = 17, so 9 characters are
    // taken. Without any of the three signs, npos minus 8 is still large enough for substr to take
    // all the rest.
    const std::string host = url.substr(scheme.size(), url.find_first_of("/?#", scheme.size()) - scheme.size());
    // Refuses user names and ports, and also backslashes: some URL parsers read them as slashes
    // and would end the host earlier than the line above.
    if (host.find_first_of("@:\\") != host.npos) return false;
    // The added dot keeps an entry from matching the end of a longer name: for "pics.test",
    // "a.pics.test" passes and "mypics.test" doesn't.
    for (const std::string& allowed : settings.avatar_hosts)
        if (host == allowed || host.ends_with("." + allowed)) return true;
    return false;
}

// UnlinkGoogle leaves google_proves as it was, so the query reports it only together with a linked
// identity. The row is used unchecked: caller.account must exist.
AccountInfo ReadAccount(Caller& caller, const Nothing&) {
    const auto row = caller.store.Row<std::string, std::string, std::string, std::string, bool>(
        "SELECT name, avatar_url, google_id, email, google_id IS NOT NULL AND google_proves FROM accounts WHERE id = ?",
        caller.account);
    const auto& [name, avatar, google, email, proves] = *row;
    return {.user = {caller.account, name, avatar, google},
            .email = email,
            .contact = caller.settings.contact,
            .google_proves = proves};
}

Nothing Rename(Caller& caller, const RenameCall& call) {
    if (!IsName(call.username)) throw Refusal{"invalid"};
    if (PosesAsStaff(call.username) || HasPhoneNumber(call.username)) throw Refusal{"taken", 409};
    const std::string folded = FoldName(call.username);
    // Leaving out the caller's own row allows a mere change of case, such as "anna" to "Anna",
    // whose folded forms are equal.
    if (caller.store.Value<int>("SELECT 1 FROM accounts WHERE name_folded = ? AND id <> ?", folded, caller.account))
        throw Refusal{"taken", 409};
    caller.store.Run("UPDATE accounts SET name = ?, name_folded = ? WHERE id = ?", call.username, folded,
                     caller.account);
    return {};
}

// The key under which CheckOwner counts and which ForgiveAddressChanges clears, so both must build
// it here.
std::string AddressChangesOf(const std::string& account) {
    return "address changes of " + account;
}

/// Password resets go to the linked address: somebody who only has the phone must not be able to replace it.
void CheckOwner(Caller& caller, const std::string& password) {
    // The fifth wrong password within 900 seconds locks the key for another 900: with wrong ones
    // at 0, 100, 200, 300 and 400, the lock lasts until 1300.
    constexpr Attempts::Limit WrongPasswords{5, 15 * 60};
    const Attempts::Limits limits{{AddressChangesOf(caller.account), WrongPasswords}};
    // Has to precede the comparison, so that during a lock even the right password is refused and
    // guessing tells nothing.
    caller.RefuseWhenLocked(limits);
    const auto known = caller.store.Value<std::string>("SELECT password FROM accounts WHERE id = ?", caller.account);
    if (caller.hashes.Matches(password, known.value_or(""))) return;
    // Attempts are counted in memory and not in the store, so the refusal below doesn't undo the
    // count.
    caller.attempts.Add(limits, caller.now);
    throw Refusal{"invalid_credentials"};
}

// Sets the first address or replaces the present one. An account with an address has to give its
// present password, one with only a Google identity a token of that same identity.
AccountInfo LinkEmail(Caller& caller, const EmailLink& link) {
    const std::string email = FoldEmail(link.email);
    if (!IsEmail(email)) throw Refusal{"invalid_email"};
    if (!IsPassword(link.password)) throw Refusal{"weak_password"};
    const AccountInfo account = ReadAccount(caller, {});
    if (!account.email.empty())
        CheckOwner(caller, link.password);
    else if (!account.user.google_id.empty() && CheckGoogleToken(caller, link.id_token).id != account.user.google_id)
        throw Refusal{"other_google"};
    // Only addresses found to be taken count, for the account and for the network address it calls
    // from. The lock is checked before the lookup, so a locked caller doesn't learn whether an
    // address is in use.
    const Attempts::Limits limits{{"taken e-mails of " + caller.account, TakenEmails},
                                  {"taken e-mails from " + caller.address, TakenEmailsOfAddress}};
    caller.RefuseWhenLocked(limits);
    if (caller.store.Value<int>("SELECT 1 FROM accounts WHERE email = ? AND id <> ?", email, caller.account)) {
        caller.attempts.Add(limits, caller.now);
        throw Refusal{"taken", 409};
    }
    // `account` still shows the state before this call. The password is stored with the first
    // address only; afterwards link.password is just the proof that CheckOwner has compared.
    if (account.email.empty())
        caller.store.Run("UPDATE accounts SET password = ? WHERE id = ?", caller.hashes.Make(link.password),
                         caller.account);
    caller.store.Run("UPDATE accounts SET email = ? WHERE id = ?", email, caller.account);
    return ReadAccount(caller, {});
}

AccountInfo LinkGoogleToken(Caller& caller, const GoogleToken& token) {
    LinkGoogle(caller, CheckGoogleToken(caller, token.id_token));
    return ReadAccount(caller, {});
}

Nothing UnlinkGoogle(Caller& caller, const GoogleToken&) {
    caller.store.Run("UPDATE accounts SET google_id = NULL WHERE id = ?", caller.account);
    return {};
}

AvatarReply UseGooglePicture(Caller& caller, const GoogleToken& token) {
    const GoogleIdentity identity = CheckGoogleToken(caller, token.id_token);
    // An identity without an account gives an empty optional, which differs from every string, so
    // it is refused like one that belongs to somebody else.
    if (AccountOfGoogle(caller, identity) != caller.account) throw Refusal{"not_linked"};
    if (!IsAvatarAddress(caller.settings, identity.picture)) throw Refusal{"no_picture"};
    caller.store.Run("UPDATE accounts SET avatar_url = ? WHERE id = ?", identity.picture, caller.account);
    return {.ok = true, .avatar_url = identity.picture};
}

AvatarReply ClearAvatar(Caller& caller, const Nothing&) {
    caller.store.Run("UPDATE accounts SET avatar_url = '' WHERE id = ?", caller.account);
    return {.ok = true};
}

// OFFSET skips 50 rows, so a history is long from its 51st row on, and the query needn't count the
// rest.
bool HasLongHistory(Caller& caller) {
    return std::ranges::any_of(History, [&](const auto& rows) {
        return caller.store.Value<int>(rows[0], caller.account, HistoryStep).has_value();
    });
}

DeleteAccountReply Delete(Caller& caller, const DeleteAccountRequest& request) {
    if (!request.confirm) throw Refusal{"bad_request"};
    if (request.expected_user_id != caller.account) throw Refusal{"wrong_account"};
    if (caller.matches.HasPendingResult(caller.account)) throw Refusal{"match_active"};
    // Comes after the refusals, so that a refused request costs no history. With 120 ledger rows,
    // the deletion is aborted at 120 and at 70 and goes through at 20.
    if (HasLongHistory(caller)) throw LongHistory{caller.account};
    DeleteAccount(caller, caller.account);
    return {.ok = true, .deleted = true};
}

}  // namespace

void AddAccounts(Procedures& procedures) {
    procedures.Add("account_read", &ReadAccount);
    procedures.Add("account_rename", &Rename);
    procedures.Add("email_link", &LinkEmail);
    procedures.Add("google_link", &LinkGoogleToken);
    procedures.Add("google_unlink", &UnlinkGoogle);
    procedures.Add("avatar_google", &UseGooglePicture);
    procedures.Add("avatar_clear", &ClearAvatar);
    procedures.Add("account_delete", &Delete);
}

std::string CreateAccount(Work& work) {
    // The generated name serves as its own folded form. The account's row is inserted before the
    // wallet and the gift that belong to it.
    const std::string id = work.random.Hex(32), name = UnusedName(work);
    work.store.Run("INSERT INTO accounts (id, name, name_folded, created, seen) VALUES (?, ?, ?, ?, ?)", id, name, name,
                   work.now, work.now);
    work.store.Run("INSERT INTO wallets (account) VALUES (?)", id);
    Reward gift = work.settings.rewards.welcome;
    gift.id = "bienvenue";
    gift.SetTexts(Sent("Content_WelcomePitch"), Sent("Content_WelcomeGift"));
    Inbox::Put(work, id, gift);
    return id;
}

void GiveNewName(Work& work, const std::string& account) {
    const std::string name = UnusedName(work);
    work.store.Run("UPDATE accounts SET name = ?, name_folded = ? WHERE id = ?", name, name, account);
}

// The device that stays linked loses its session as well, but it isn't dismissed.
void SignOutPhones(Work& work, const std::string& account, const std::string& exceptDevice) {
    UnlinkDevices(work, account, exceptDevice);
    EndSessions(work, account);
}

// Handles up to 50 rows per table, which keeps each transaction short.
void DeleteSomeHistory(Work& work, const std::string& account) {
    for (const auto& [rows, deletion] : History) work.store.Run(deletion, account, HistoryStep);
}

void DeleteAccount(Work& work, const std::string& account) {
    // Must come before the account is deleted, since it copies from the devices table, which the
    // cascade may empty.
    UnlinkDevices(work, account, "");
    work.store.Run("DELETE FROM accounts WHERE id = ?", account);  // cascades to the other tables
    work.store.Run("INSERT OR IGNORE INTO deleted_accounts VALUES (?)", account);
    // Waits for the commit, so that a deletion that is rolled back disconnects nobody. The lambda
    // holds the account by value and references to the longer-lived objects, not to `work`.
    work.AfterCommit([&live = work.live, &matches = work.matches, &deleted = work.deletedAccounts, account] {
        deleted.Add(account);
        live.CloseAccount(account, "deleted");
        matches.DeclineChallengesTo(account);
    });
}

void ForgiveAddressChanges(Work& work, const std::string& account) {
    work.attempts.Reset(AddressChangesOf(account));
}

// Gives an empty name for an unknown account.
std::string NameOf(Work& work, const std::string& account) {
    return work.store.Value<std::string>("SELECT name FROM accounts WHERE id = ?", account).value_or("");
}

// Going to capitals first merges small letters that share one: where ToUpper covers Greek, both
// forms of the small sigma end up the same. Stored name_folded values depend on this, so a change
// here would need them rebuilt.
std::string FoldName(std::string_view name) {
    return ToLower(ToUpper(name));
}

bool IsAccount(Work& work, const std::string& id) {
    return work.store.Value<int>("SELECT 1 FROM accounts WHERE id = ?", id).has_value();
}

GoogleIdentity CheckGoogleToken(Work& work, const std::string& idToken) {
    const auto identity = work.google.OwnerOf(idToken);
    if (!identity) throw Refusal{"invalid_token", 401};
    return *identity;
}

std::optional<std::string> AccountOfGoogle(Work& work, const GoogleIdentity& identity) {
    return work.store.Value<std::string>("SELECT id FROM accounts WHERE google_id = ?", identity.id);
}

void LinkGoogle(Caller& caller, const GoogleIdentity& identity) {
    const auto linked =
        caller.store.Value<std::string>("SELECT google_id FROM accounts WHERE id = ?", caller.account).value_or("");
    // A free identity counts as the caller's own through value_or. That leaves two refusals: the
    // identity belongs to another account, or the caller has a different identity.
    if (AccountOfGoogle(caller, identity).value_or(caller.account) != caller.account ||
        (!linked.empty() && linked != identity.id))
        throw Refusal{"taken", 409};
    // Linking the same identity again changes nothing. google_proves records whether the account
    // had no e-mail address at the moment of linking, so a repeat must not compute it anew.
    if (linked.empty())
        caller.store.Run("UPDATE accounts SET google_id = ?, google_proves = email IS NULL WHERE id = ?", identity.id,
                         caller.account);
}

}  // namespace Vorlane
