#pragma once
#include <string_view>

namespace Vorlane {

/// 32 hexadecimal digits, as phones make them for calls, requests and devices.
inline bool IsIdentifier(std::string_view text) {
    return text.size() == 32 && text.find_first_not_of("0123456789abcdefABCDEF") == text.npos;
}

}  // namespace Vorlane
