#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "save/Profile.h"

namespace Vorlane {

struct UserSessionData {
    std::string KeyAuthToken, KeyRefreshToken;
    LangueGames currentLangue = LangueGames::none;

    VORLANE_RECORD(KeyAuthToken, KeyRefreshToken, currentLangue)
};

/// A profile on its way to the cloud: it may have arrived although no answer came.
struct SentProfile {
    std::string mark;     // stands in the cloud copy if it did
    std::string profile;  // what was sent

    VORLANE_RECORD(mark, profile)
};

/// Everything that this phone remembers of its player. Field names are the keys of the save file, in this order.
struct SaveData {
    bool signedOut = false;       // by the player's wish: no automatic sign-in until somebody signs in again
    bool profileCleared = false;  // the file always holds a profile: this one doesn't count
    std::string diviceID;         // opens the account of a player who has no password: a secret
    std::string Username;
    UserSessionData SessionData;
    int level = 0, coins = 0;
    LangueGames CurrentLanguage = LangueGames::none;
    std::optional<ProfileData> savedProfiles;
    std::string cloudUserId;    // the account that all this belongs to; empty: none
    std::string cloudBaseline;  // the cloud's profile that `savedProfiles` was last brought together with
    std::vector<SentProfile> cloudSent;

    VORLANE_RECORD(signedOut, profileCleared, diviceID, Username, SessionData, level, coins, CurrentLanguage,
                   savedProfiles, cloudUserId, cloudBaseline, cloudSent)

    /// Whether it is this account's; nothing belongs to nobody.
    bool Owns(std::string_view userId) const { return !userId.empty() && cloudUserId == userId; }

    /// "vorl-" and 32 random hexadecimal digits.
    static std::string NewDeviceCredential();
    /// What remains when the player signs out: the language.
    static SaveData SignedOut(const SaveData& previous);
    /// An account's empty record on a phone that another one used before: language and device credential remain.
    static SaveData ForAccount(const SaveData& previous, const std::string& userId);

    std::string Text() const;
    /// None unless the text is a save of this game.
    static std::optional<SaveData> FromText(std::string_view text);
};

}  // namespace Vorlane
