#pragma once
// What may be a name, an e-mail address and a password: the phone says so at once, the server has the last word.

#include <string>
#include <string_view>

namespace Vorlane {

inline constexpr int PasswordMinLength = 8;  // UTF-16 units

/// Addresses are compared without regard to case, and spaces around them.
std::string FoldEmail(std::string_view email);
/// Without spaces around it. Only what every mail program reads as one receiver: lists, comments, quotes and routes
/// would send a code to others.
bool IsEmail(std::string_view address);
bool IsPassword(std::string_view password);
/// Letters and digits of any language, and '-', '.', '_'. Nothing that can't be seen: such names can't be told apart.
bool HasNameLettersOnly(std::string_view name);

}  // namespace Vorlane
