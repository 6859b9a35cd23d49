#pragma once
// What may be an e-mail address and a password: the phone says so at once, the server has the last word.

#include <string>
#include <string_view>

namespace Vorlane {

inline constexpr int PasswordMinLength = 8;  // UTF-16 units

/// Addresses are compared without regard to case, and spaces around them.
std::string FoldEmail(std::string_view email);
bool IsEmail(std::string_view address);  // without spaces around it
bool IsPassword(std::string_view password);

}  // namespace Vorlane
