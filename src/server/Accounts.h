#pragma once
#include <optional>
#include <string>

#include "server/Work.h"

namespace Vorlane {

/// Creates an account with a random unique name, an empty wallet and the welcome gift.
std::string CreateAccount(Work& work);
/// Replaces the account's name by a random unique one.
void GiveNewName(Work& work, const std::string& account);
/// Deletes the account with all its data and sessions.
void DeleteAccount(Work& work, const std::string& account);
/// Aborts the deletion of an account with thousands of rows: other calls would wait for too long. It restarts after
/// DeleteSomeHistory, which is a transaction of its own.
struct LongHistory {
    std::string account;
};
void DeleteSomeHistory(Work& work, const std::string& account);
/// Ends all sessions and unlinks the account's devices, which then need a manual sign-in. Only the device with the
/// DeviceKey `exceptDevice` stays linked.
void SignOutPhones(Work& work, const std::string& account, const std::string& exceptDevice = "");

/// Wrong passwords no longer keep the owner from changing the e-mail address.
void ForgiveAddressChanges(Work& work, const std::string& account);

std::string NameOf(Work& work, const std::string& account);
/// For comparing names without regard to case.
std::string FoldName(std::string_view name);
bool IsAccount(Work& work, const std::string& id);

/// Refuses with 401 when the token is invalid or this server can't check Google tokens.
GoogleIdentity CheckGoogleToken(Work& work, const std::string& idToken);
std::optional<std::string> AccountOfGoogle(Work& work, const GoogleIdentity& identity);
/// Links it to the calling account. Refused when that account or the identity is already linked otherwise.
void LinkGoogle(Caller& caller, const GoogleIdentity& identity);

}  // namespace Vorlane
