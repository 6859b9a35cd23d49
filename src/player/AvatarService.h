#pragma once
#include "backend/Service.h"
#include "protocol/Accounts.h"

namespace Vorlane {

/// The signed-in account's own data: picture, email address, Google link. The pictures themselves are loaded by
/// `RemotePicture` from `PictureAddress`.
class AvatarService : public Service<AccountInfo> {
public:
    AvatarService() {
        Changed.Add(this, &AvatarService::UpdatePicture);
        Changed.Add(this, &AvatarService::RememberSecured);
    }

    enum class Result { Success, Cancelled, NotLinked, NoPicture, Offline, Error };

    const std::string& CurrentUrl() const { return Current().user.avatar_url; }  // empty: none
    bool GoogleLinked() const { return !Current().user.google_id.empty(); }
    bool HasEmail() const { return !Current().email.empty(); }
    /// Whether the player can get the account back on another phone. Offline, the last known answer.
    bool IsSecured() const;
    using Service::Put;  // for calls that return the whole account

    /// The picture at this address is no longer used: its cached copy can be deleted.
    Event<const std::string&> PictureLeft;

    /// Uses the picture of the linked Google account.
    Task<Result> UseGooglePhoto();
    Task<bool> Clear();
    static std::string Explain(Result result);

    /// Address of a large enough version of a picture. Empty if the host isn't allowed: other players' addresses can't
    /// be trusted.
    static std::string PictureAddress(std::string url);

private:
    Task<Reply<AccountInfo>> Read() override;
    void UpdatePicture();
    void RememberSecured();
    std::string lastPicture;
};

}  // namespace Vorlane
