#pragma once
#include <locale>
#include <optional>
#include <sstream>
#include <string>
#include <string_view>

namespace Vorlane {

/// The whole text as a number with a decimal point, or nothing. On Android, std::from_chars reads only whole numbers.
inline std::optional<float> ReadDecimal(std::string_view text) {
    std::istringstream in{std::string(text)};
    in.imbue(std::locale::classic());
    float value = 0;
    if (!(in >> std::noskipws >> value) || in.peek() != std::istringstream::traits_type::eof()) return {};
    return value;
}

}  // namespace Vorlane
