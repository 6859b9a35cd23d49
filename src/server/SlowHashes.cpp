/*
 * Makes and checks scrypt hashes of passwords for code that can be run twice. Hash only looks up
 * results: if one is missing it throws Needed, the caller passes that to Prepare, which does the
 * slow work, and then runs its code again with the same object. New salts and codes are kept
 * between the runs; otherwise each run would need another hash.
 */
#include "server/SlowHashes.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>

#include <semaphore>
#include <stdexcept>

#include "base/Text.h"
#include "protocol/SessionToken.h"
#include "server/RandomSource.h"

namespace Vorlane {
namespace {

constexpr int HashBytes = 32, SaltBytes = 16;
// The most that OpenSSL may use for a hash. The parameters below need 128 * 32768 * 8 bytes, or 32
// MB.
constexpr uint64_t MostMemory = 64 << 20;
const std::string Parameters = "scrypt$32768$8$1$";  // N, r, p; then the salt

/// Each hash needs 32 MB.
std::counting_semaphore<4> hashSlots(4);

std::string Scrypt(std::string_view password, const std::string& parameters) {
    const auto parts = Split(parameters, '$');
    // The name, N, r, p and the salt make five parts.
    const auto salt = parts.size() == 5 ? FromBase64Url(parts[4]) : std::nullopt;
    if (!salt) throw std::runtime_error("a stored password can't be read");
    std::string hash(HashBytes, '\0');
    hashSlots.acquire();
    const int made = EVP_PBE_scrypt(password.data(), password.size(), reinterpret_cast<const uint8_t*>(salt->data()),
                                    salt->size(), std::stoull(parts[1]), std::stoull(parts[2]), std::stoull(parts[3]),
                                    MostMemory, reinterpret_cast<uint8_t*>(hash.data()), hash.size());
    hashSlots.release();
    if (made != 1) throw std::runtime_error("scrypt failed");
    return ToBase64Url(hash);
}

std::string KeyOf(std::string_view password, const std::string& parameters) {
    return parameters + '$' + std::string(password);
}

}  // namespace

std::string SlowHashes::Make(std::string_view password) {
    // The second run must find the salt of the first, or Hash would throw again.
    std::string& parameters = newParameters[std::string(password)];
    if (parameters.empty()) parameters = Parameters + ToBase64Url(random.Bytes(SaltBytes));
    return parameters + '$' + Hash(password, parameters);
}

const std::string& SlowHashes::NewCode() {
    while (code.size() < 6) code += char('0' + random.Below(10));
    return code;
}

bool SlowHashes::Matches(std::string_view password, std::string_view record) {
    const size_t end = record.rfind('$');
    if (end == record.npos) {
        // Takes as long as a real comparison, so the time doesn't show that the record holds no
        // hash.
        Hash(password, Parameters + ToBase64Url(std::string(SaltBytes, 0)));
        return false;
    }
    const std::string_view expected = record.substr(end + 1);
    const std::string& hash = Hash(password, std::string(record.substr(0, end)));
    // CRYPTO_memcmp takes the same time wherever the texts differ, but needs equal lengths.
    return hash.size() == expected.size() && CRYPTO_memcmp(hash.data(), expected.data(), hash.size()) == 0;
}

const std::string& SlowHashes::Hash(std::string_view password, const std::string& parameters) {
    const auto made = hashes.find(KeyOf(password, parameters));
    if (made == hashes.end()) throw Needed{std::string(password), parameters};
    return made->second;
}

void SlowHashes::Prepare(const Needed& needed) {
    hashes[KeyOf(needed.password, needed.parameters)] = Scrypt(needed.password, needed.parameters);
}

}  // namespace Vorlane
