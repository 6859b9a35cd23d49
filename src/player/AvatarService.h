#pragma once
#include "backend/Service.h"
#include "protocol/Accounts.h"

namespace Vorlane {

/// The signed-in account as its owner sees it: picture, e-mail address, Google identity. Pictures themselves are
/// loaded by `RemotePicture`, from `PictureAddress`.
class AvatarService : public Service<AccountInfo> {
public:
    AvatarService() {
        Changed.Add(this, &AvatarService::NoticePicture);
        Changed.Add(this, &AvatarService::RememberSecured);
    }

    enum class Result { Success, Cancelled, NotLinked, NoPicture, Offline, Error };

    const std::string& CurrentUrl() const { return Current().user.avatar_url; }  // empty: none
    bool GoogleLinked() const { return !Current().user.google_id.empty(); }
    bool HasEmail() const { return !Current().email.empty(); }
    /// Whether the player finds the account again on another phone. Without a server, as it was when last heard of.
    bool IsSecured() const;
    using Service::Put;  // for calls that change the account and answer with all of it

    /// The phone needn't keep that picture any longer.
    Event<const std::string&> PictureLeft;

    /// Makes the picture of the linked Google account the player's.
    Task<Result> UseGooglePhoto();
    Task<bool> Clear();
    static std::string Explain(Result result);

    /// Where a large enough version of anybody's picture lies. Empty when it may not be loaded: the address comes from
    /// other people.
    static std::string PictureAddress(std::string url);

private:
    Task<Reply<AccountInfo>> Read() override;
    void NoticePicture();
    void RememberSecured();
    std::string lastPicture;
};

}  // namespace Vorlane
