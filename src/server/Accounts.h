#pragma once
#include <optional>
#include <string>

#include "server/Work.h"

namespace Vorlane {

/// Makes an account with a name of its own, an empty wallet and the welcome gift.
std::string CreateAccount(Work& work);
/// Everything of it, and its sessions.
void DeleteAccount(Work& work, const std::string& account);
/// All its sessions end, and its phones must be signed in by hand again: all but one, named by its DeviceKey.
void SignOutPhones(Work& work, const std::string& account, const std::string& exceptDevice = "");

std::string NameOf(Work& work, const std::string& account);
/// How names are compared: without regard to case.
std::string FoldName(std::string_view name);
bool IsAccount(Work& work, const std::string& id);

/// Throws 401 when the token isn't Google's, or nobody here can check it.
GoogleIdentity CheckGoogleToken(Work& work, const std::string& idToken);
std::optional<std::string> AccountOfGoogle(Work& work, const GoogleIdentity& identity);

}  // namespace Vorlane
