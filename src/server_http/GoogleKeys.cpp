/*
 * Decides whether an identity token really comes from Google and whose it is. OwnerOf splits and
 * decodes the token, checks its claims, gets the key it names from Find and has IsSigned verify
 * the signature. Find keeps the published keys in a map under a mutex and fetches the list through
 * `fetch`, which is FromTheWeb unless the constructor gets another. Every failure on the way ends
 * in an empty result.
 */
#include "server_http/GoogleKeys.h"

#include <curl/curl.h>
#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/param_build.h>

#include <algorithm>
#include <ctime>
#include <memory>

#include "base/Text.h"
#include "protocol/SessionToken.h"

namespace Vorlane {
namespace {

constexpr const char* KeysAddress = "https://www.googleapis.com/oauth2/v3/certs";
constexpr std::chrono::seconds FetchInterval{60};  // at least: forged tokens may name unknown keys
constexpr size_t LongestKeys = 1 << 20;

struct Header {
    std::string alg, kid;

    VORLANE_RECORD(alg, kid)
};
struct Claims {
    std::string iss, aud, sub, picture;
    int64_t exp = 0;

    VORLANE_RECORD(iss, aud, sub, picture, exp)
};

template <class Record>
std::optional<Record> Decode(const std::string& part) {
    const auto text = FromBase64Url(part);
    return text ? FromJson<Record>(*text) : std::nullopt;
}

template <auto Free>
struct Freed {
    // The function is part of the type, so the pointer needs no room for it. A null pointer is
    // never passed here.
    void operator()(auto* thing) const { Free(thing); }
};
template <class T, auto Free>
using Owned = std::unique_ptr<T, Freed<Free>>;

Owned<BIGNUM, &BN_free> Number(const std::string& encoded) {
    const std::string bytes = FromBase64Url(encoded).value_or("");
    return Owned<BIGNUM, &BN_free>(
        BN_bin2bn(reinterpret_cast<const uint8_t*>(bytes.data()), int(bytes.size()), nullptr));
}

// Null when OpenSSL can't build a key from the two numbers; IsSigned then answers false.
Owned<EVP_PKEY, &EVP_PKEY_free> PublicKey(const std::string& modulus, const std::string& exponent) {
    const auto n = Number(modulus), e = Number(exponent);
    const Owned<OSSL_PARAM_BLD, &OSSL_PARAM_BLD_free> builder(OSSL_PARAM_BLD_new());
    OSSL_PARAM_BLD_push_BN(builder.get(), OSSL_PKEY_PARAM_RSA_N, n.get());
    OSSL_PARAM_BLD_push_BN(builder.get(), OSSL_PKEY_PARAM_RSA_E, e.get());
    // The builder only refers to the numbers until this call copies them, so `n` and `e` must live
    // until here.
    const Owned<OSSL_PARAM, &OSSL_PARAM_free> parameters(OSSL_PARAM_BLD_to_param(builder.get()));
    const Owned<EVP_PKEY_CTX, &EVP_PKEY_CTX_free> context(EVP_PKEY_CTX_new_from_name(nullptr, "RSA", nullptr));
    EVP_PKEY* key = nullptr;
    if (EVP_PKEY_fromdata_init(context.get()) == 1)
        EVP_PKEY_fromdata(context.get(), &key, EVP_PKEY_PUBLIC_KEY, parameters.get());
    return Owned<EVP_PKEY, &EVP_PKEY_free>(key);
}

/// Callback of CURL.
size_t AppendBody(char* bytes, size_t size, size_t count, void* out) {
    auto& text = *static_cast<std::string*>(out);
    // CURL takes a count other than the one it passed as an error, so a text above 1048576 bytes
    // makes the whole fetch fail.
    if (text.size() + size * count > LongestKeys) return 0;
    text.append(bytes, size * count);
    return size * count;
}

}  // namespace

GoogleKeys::GoogleKeys(std::vector<std::string> clientIds, Fetch fetch)
    : clientIds(std::move(clientIds)), fetch(std::move(fetch)) {}

std::optional<GoogleIdentity> GoogleKeys::OwnerOf(const std::string& idToken) {
    const auto parts = Split(idToken, '.');
    if (parts.size() != 3) return {};
    const auto header = Decode<Header>(parts[0]);
    const auto claims = Decode<Claims>(parts[1]);
    const auto signature = FromBase64Url(parts[2]);
    // IsSigned uses an RSA key with SHA-256 whatever the header says, so a token that names
    // another algorithm is refused here.
    if (!header || !claims || !signature || header->alg != "RS256" || claims->sub.empty()) return {};
    const bool forUs = std::ranges::find(clientIds, claims->aud) != clientIds.end();
    const bool fromGoogle = claims->iss == "accounts.google.com" || claims->iss == "https://accounts.google.com";
    // Comes before Find, so that a token for somebody else or an expired one can't cause a fetch.
    // One that ends in this very second counts as expired.
    if (!forUs || !fromGoogle || claims->exp <= int64_t(std::time(nullptr))) return {};
    const auto key = Find(header->kid);
    // The signature covers the encoded parts as they were received, with the dot between them, not
    // the decoded JSON.
    if (!key || !IsSigned(parts[0] + "." + parts[1], *signature, *key)) return {};
    return GoogleIdentity{claims->sub, claims->picture};
}

bool GoogleKeys::IsSigned(const std::string& text, const std::string& signature, const Key& key) {
    const auto publicKey = PublicKey(key.n, key.e);
    const Owned<EVP_MD_CTX, &EVP_MD_CTX_free> digest(EVP_MD_CTX_new());
    return publicKey && EVP_DigestVerifyInit(digest.get(), nullptr, EVP_sha256(), nullptr, publicKey.get()) == 1 &&
           EVP_DigestVerify(digest.get(), reinterpret_cast<const uint8_t*>(signature.data()), signature.size(),
                            reinterpret_cast<const uint8_t*>(text.data()), text.size()) == 1;
}

/// Google changes its keys every few days, so the list is fetched again when the key is unknown.
std::optional<GoogleKeys::Key> GoogleKeys::Find(const std::string& kid) {
    std::lock_guard lock(mutex);
    const auto now = std::chrono::steady_clock::now();
    if (!keys.contains(kid) && (!fetched || now >= *fetched + FetchInterval)) {
        // Set before the fetch, so that a failed one counts too: after a failure, the next try is
        // at least 60 seconds later. The lock is held meanwhile, so others wait for the new list
        // instead of fetching it as well.
        fetched = now;
        const auto text = fetch(KeysAddress);
        if (const auto list = text ? FromJson<KeyList>(*text) : std::nullopt) {
            // Only a list that could be parsed replaces the old keys; after a failure they stay in
            // use.
            keys.clear();
            for (const Key& key : list->keys) keys[key.kid] = key;
        }
    }
    const auto known = keys.find(kid);
    if (known == keys.end()) return {};
    // A copy, because another thread may clear the map once the lock is released.
    return known->second;
}

std::optional<std::string> GoogleKeys::FromTheWeb(const std::string& url) {
    const Owned<CURL, &curl_easy_cleanup> request(curl_easy_init());
    std::string text;
    curl_easy_setopt(request.get(), CURLOPT_URL, url.c_str());
    // Without it, the page that comes with a status of 400 or above would be returned as if it
    // were the wanted text.
    curl_easy_setopt(request.get(), CURLOPT_FAILONERROR, 1L);
    curl_easy_setopt(request.get(), CURLOPT_TIMEOUT, 10L);
    // Keeps CURL from using signals for its timeouts, which doesn't go well with several threads.
    curl_easy_setopt(request.get(), CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(request.get(), CURLOPT_WRITEFUNCTION, &AppendBody);
    curl_easy_setopt(request.get(), CURLOPT_WRITEDATA, &text);
    if (curl_easy_perform(request.get()) != CURLE_OK) return {};
    return text;
}

}  // namespace Vorlane
