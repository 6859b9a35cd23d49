#include "protocol/Credentials.h"

#include "base/Text.h"

namespace Vorlane {

std::string FoldEmail(std::string_view email) {
    return ToLower(Trim(email));
}

bool IsEmail(std::string_view address) {
    const size_t at = address.find('@');
    if (at == 0 || at == address.npos || address.size() > 254) return false;
    const size_t dot = address.find('.', at);
    if (dot == address.npos || dot < at + 2 || address.ends_with('.')) return false;
    for (unsigned char c : address)
        if (c <= ' ' || c == 127) return false;
    return true;
}

bool IsPassword(std::string_view password) {
    return int(Utf16(password).size()) >= PasswordMinLength && password.size() <= 1024;
}

}  // namespace Vorlane
