#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace Vorlane {

/// 32-bit FNV-1a over the text's UTF-16 units, each unit taken whole.
uint32_t Fnv1aUtf16(std::string_view utf8);

/// 64 lower-case hexadecimal digits.
std::string Sha256(std::span<const uint8_t> bytes);
std::string Sha256(std::string_view text);

/// A random identifier of version 4: 32 lower-case hexadecimal digits, without dashes.
std::string NewGuid();
/// Whether the text has this form; capitals are allowed, too.
bool IsGuid(std::string_view text);

}  // namespace Vorlane
