#pragma once
// Rules for names, e-mail addresses and passwords. The phone checks them first, and the server again.

#include <string>
#include <string_view>

namespace Vorlane {

// In UTF-16 units.
inline constexpr int PasswordMinLength = 8, NameMinLength = 3, NameMaxLength = 16;

/// Addresses are compared without regard to case, and spaces around them.
std::string FoldEmail(std::string_view email);
/// Expects no surrounding spaces. Accepts only what every mail program reads as one receiver: lists, comments, quotes
/// and routes could send a code to somebody else.
bool IsEmail(std::string_view address);
bool IsPassword(std::string_view password);
/// Letters and digits of any language, and '-', '.', '_'. No invisible characters: they make different names look
/// alike.
bool HasNameLettersOnly(std::string_view name);

}  // namespace Vorlane
