#include "server/Passwords.h"

#include "base/Text.h"

namespace Vorlane {

std::string FoldEmail(std::string_view email) {
    return ToLower(Trim(email));
}

/// The same test as the phone's, so that nobody is refused after a good first answer.
bool IsEmail(std::string_view folded) {
    const size_t at = folded.find('@');
    if (at == 0 || at == folded.npos || folded.size() > 254) return false;
    const size_t dot = folded.find('.', at);
    if (dot == folded.npos || dot < at + 2 || folded.ends_with('.')) return false;
    for (unsigned char c : folded)
        if (c <= ' ' || c == 127) return false;
    return true;
}

bool IsPassword(std::string_view password) {
    return Utf16(password).size() >= 8 && password.size() <= 1024;
}

}  // namespace Vorlane
