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

/// A profile sent to the cloud: it may have arrived although no answer came.
struct SentProfile {
    std::string mark;     // found in the cloud copy if it arrived
    std::string profile;  // what was sent

    VORLANE_RECORD(mark, profile)
};

/// Everything that this phone stores about its player. Field names are the keys of the save file, in this order.
struct SaveData {
    bool signedOut = false;       // by the player: no automatic sign-in until somebody signs in again
    bool profileCleared = false;  // the profile in the file is only a placeholder
    std::string diviceID;         // secret: opens the account of a player who has no password
    std::string Username;
    UserSessionData SessionData;
    int level = 0, coins = 0;
    LangueGames CurrentLanguage = LangueGames::none;
    std::optional<ProfileData> savedProfiles;
    std::string cloudUserId;    // the account that owns this record; empty: none
    std::string cloudBaseline;  // the cloud's profile at the last merge
    std::vector<SentProfile> cloudSent;

    VORLANE_RECORD(signedOut, profileCleared, diviceID, Username, SessionData, level, coins, CurrentLanguage,
                   savedProfiles, cloudUserId, cloudBaseline, cloudSent)

    /// Whether the record belongs to this account; false for an empty id.
    bool Owns(std::string_view userId) const { return !userId.empty() && cloudUserId == userId; }
    /// Whether its player has finished the registration.
    bool HasClub() const { return savedProfiles && savedProfiles->idEquipe > 0; }

    /// "vorl-" and 32 random hexadecimal digits.
    static std::string NewDeviceCredential();
    /// The record after a sign-out: only the language remains.
    static SaveData SignedOut(const SaveData& previous);
    /// An empty record for an account. Language and device credential of the phone remain.
    static SaveData ForAccount(const SaveData& previous, const std::string& userId);

    std::string Text() const;
    /// None unless the text is a save of this game.
    static std::optional<SaveData> FromText(std::string_view text);
};

}  // namespace Vorlane
