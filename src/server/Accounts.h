#pragma once
#include <optional>
#include <string>

#include "server/Work.h"

namespace Vorlane {

/// Makes an account with a name of its own, an empty wallet and the welcome gift.
std::string CreateAccount(Work& work);
/// Everything of it, and its sessions.
void DeleteAccount(Work& work, const std::string& account);
/// A phone that starts for the first time often leaves an account behind that nobody ever plays with.
void PurgeUnusedAccounts(Work& work);

std::string NameOf(Work& work, const std::string& account);
/// How names are compared: without regard to case.
std::string FoldName(std::string_view name);
bool IsAccount(Work& work, const std::string& id);

/// Throws 401 when the token isn't Google's, or nobody here can check it.
GoogleIdentity CheckGoogleToken(Work& work, const std::string& idToken);
std::optional<std::string> AccountOfGoogle(Work& work, const GoogleIdentity& identity);

}  // namespace Vorlane
