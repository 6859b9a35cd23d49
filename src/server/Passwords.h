#pragma once
#include <string>
#include <string_view>

namespace Vorlane {

/// Addresses are compared without regard to case, and spaces around them.
std::string FoldEmail(std::string_view email);
bool IsEmail(std::string_view folded);
bool IsPassword(std::string_view password);  // 8 characters at least

}  // namespace Vorlane
