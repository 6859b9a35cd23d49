/*
 * Computes hashes of text and bytes, and makes and checks random identifiers, with OpenSSL
 * supplying SHA-256 and the random bytes.
 */
#include "base/Hash.h"

#include <openssl/rand.h>
#include <openssl/sha.h>

#include <array>
#include <stdexcept>

#include "base/Text.h"

namespace Vorlane {
namespace {

std::string Hexadecimal(std::span<const uint8_t> bytes) {
    constexpr char digits[] = "0123456789abcdef";
    std::string out;
    out.reserve(bytes.size() * 2);
    for (uint8_t byte : bytes) {
        // The upper half comes first: 0x3F becomes "3f".
        out += digits[byte >> 4];
        out += digits[byte & 15];
    }
    return out;
}

}  // namespace

uint32_t Fnv1aUtf16(std::string_view utf8) {
    uint32_t hash = 2166136261u;
    // The product wraps at 32 bits. An empty text gives the starting value.
    for (char16_t unit : Utf16(utf8)) hash = (hash ^ unit) * 16777619u;
    return hash;
}

std::string Sha256(std::span<const uint8_t> bytes) {
    std::array<uint8_t, SHA256_DIGEST_LENGTH> digest;
    SHA256(bytes.data(), bytes.size(), digest.data());
    return Hexadecimal(digest);
}

std::string Sha256(std::string_view text) {
    return Sha256(std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()));
}

std::string NewGuid() {
    std::array<uint8_t, 16> bytes;
    // Some of these identifiers open an account, so they must not be guessable.
    if (RAND_bytes(bytes.data(), int(bytes.size())) != 1) throw std::runtime_error("No secure random numbers");
    // The upper half of this byte becomes 4, the version: 0xAB turns into 0x4B.
    bytes[6] = uint8_t((bytes[6] & 0x0F) | 0x40);
    // The top two bits become 10, the variant, so the 17th digit is 8, 9, a or b.
    bytes[8] = uint8_t((bytes[8] & 0x3F) | 0x80);
    return Hexadecimal(bytes);
}

bool IsGuid(std::string_view text) {
    return text.size() == 32 && text.find_first_not_of("0123456789abcdefABCDEF") == text.npos;
}

}  // namespace Vorlane
