/*
 * Reads the account from the server and changes its picture, either to the one of the linked
 * Google identity or to none. Two handlers of `Changed` follow each new state: one reports a
 * picture address that is no longer used, the other stores whether the account is secured. That
 * stored answer serves `IsSecured` until the account has been read.
 */
#include "player/AvatarService.h"

#include "backend/Backend.h"
#include "backend/GameSave.h"
#include "backend/GoogleSignIn.h"
#include "backend/ServerLink.h"
#include "base/Texts.h"
#include "engine/Preferences.h"

namespace Vorlane {
namespace {

constexpr char SecuredKey[] = "account.secured";  // holds the account's id

constexpr std::string_view PictureHost = ".googleusercontent.com/";

}  // namespace

Task<Reply<AccountInfo>> AvatarService::Read() {
    return Backend::Call<AccountInfo>("account_read");
}

void AvatarService::UpdatePicture() {
    // Compares the normalized addresses, so a new URL that differs only in its requested size
    // doesn't count as another picture.
    const std::string before = std::exchange(lastPicture, PictureAddress(CurrentUrl()));
    if (!before.empty() && before != lastPicture) PictureLeft(before);
}

bool AvatarService::IsSecured() const {
    if (Loaded()) return HasEmail() || GoogleLinked();
    const std::string& account = The<GameSave>().AccountId();
    // The id is compared because the stored answer may belong to an account used earlier on this
    // phone.
    return !account.empty() && Preferences::Text(SecuredKey) == account;
}

void AvatarService::RememberSecured() {
    const std::string secured = IsSecured() ? The<BackendSession>().UserId() : "";
    // Until the account is loaded, `IsSecured` only repeats what is stored here, so nothing may be
    // written. Once loaded, an unsecured account stores an empty text, which replaces an earlier
    // id.
    if (!Loaded() || secured == Preferences::Text(SecuredKey)) return;
    Preferences::Set(SecuredKey, secured);
    Preferences::Flush();  // written at once: a killed game would ask the player again
}

Task<AvatarService::Result> AvatarService::UseGooglePhoto() {
    auto& session = The<BackendSession>();
    if (!session.IsLoggedIn() || !The<ServerLink>().Available()) co_return Result::Offline;
    // The player can change accounts while Google's dialog is open. Without this count, the
    // identity would then be sent for the wrong account.
    const int accountChanges = session.AccountChanges();
    const auto identity = co_await GoogleSignIn::RequestIdToken();
    if (session.AccountChanges() != accountChanges || identity.status == GoogleSignIn::Status::Cancelled)
        co_return Result::Cancelled;
    if (identity.status != GoogleSignIn::Status::Success) co_return Result::Error;

    const auto reply = co_await Backend::Call<AvatarReply>("avatar_google", GoogleToken{identity.idToken});
    if (reply.outcome.end == Outcome::Stale) co_return Result::Cancelled;
    if (reply.outcome.end == Outcome::Offline) co_return Result::Offline;
    if (reply.outcome.code == "not_linked") co_return Result::NotLinked;
    if (reply.outcome.code == "no_picture") co_return Result::NoPicture;
    // Must come after the tests above: those outcomes have failed too, and would all end as a
    // plain error.
    if (!reply) co_return Result::Error;
    Edit([&](AccountInfo& account) { account.user.avatar_url = reply->avatar_url; });
    co_return Result::Success;
}

Task<bool> AvatarService::Clear() {
    const auto reply = co_await Backend::Call<AvatarReply>("avatar_clear");
    if (reply) Edit([](AccountInfo& account) { account.user.avatar_url.clear(); });
    co_return bool(reply);
}

std::string AvatarService::Explain(Result result) {
    switch (result) {
        case Result::Success:
        case Result::Cancelled: return "";
        case Result::NotLinked:
            return Texts::Get("Avatar_NotLinked", "Ce compte Google n'est pas celui relié à ton profil.");
        case Result::NoPicture: return Texts::Get("Avatar_NoPicture", "Ton compte Google n'a pas de photo.");
        case Result::Offline: return Texts::Get("Ranked_Offline", "Serveur injoignable. Vérifie ta connexion.");
        case Result::Error: break;
    }
    return Texts::Get("Avatar_Error", "Photo indisponible pour le moment.");
}

std::string AvatarService::PictureAddress(std::string url) {
    const size_t host = url.find(PictureHost);
    const size_t hostEnd = url.find('/', 8);
    if (!url.starts_with("https://") || host == url.npos || host + PictureHost.size() - 1 != hostEnd) return "";
    // Replaces the size at the end but keeps the options after its dash: "=s96-c" becomes
    // "=s256-c", and "=s96" without options also becomes "=s256-c". An address without "=s" is
    // returned as it is.
    const size_t size = url.rfind("=s");
    if (size == url.npos) return url;
    const size_t dash = url.find('-', size);
    return url.substr(0, size) + "=s256" + (dash == url.npos ? "-c" : url.substr(dash));
}

}  // namespace Vorlane
