/*
 * Holds the steps that turn a typed name into a profile, and keeps no state between them. The
 * caller runs them in order: Validate, then Reserve with MessageFor for its result, and Create
 * once a club is chosen. In both text functions an empty string means success.
 */
#include "boot/ProfileCreator.h"

#include "backend/Backend.h"
#include "backend/BackendSession.h"
#include "base/Log.h"
#include "base/Text.h"
#include "base/Texts.h"
#include "engine/World.h"
#include "player/CollectionService.h"
#include "player/DataManager.h"
#include "protocol/Credentials.h"
#include "protocol/NameRules.h"

namespace Vorlane {
namespace {

std::string WrongLetters() {
    return Texts::Get("Start_ERR_NICK_CHARS", "Le pseudo ne peut contenir que des lettres, des chiffres, _ - et .");
}

}  // namespace

std::string ProfileCreator::Validate(const std::string& nickname) {
    // Length is counted in UTF-16 units, not bytes: "é" as a single code point counts as one,
    // while most emoji count as two or more.
    const std::u16string letters = Utf16(nickname);
    if (letters.empty()) return Texts::Get("Start_ERR_NICK_REQUIRED", "Le pseudo est requis.");
    if (letters.size() < NameMinLength || letters.size() > NameMaxLength)
        return Texts::Get("Start_ERR_NICK_LENGTH", "Le pseudo doit faire entre {0} et {1} caractères.",
                          {NameMinLength, NameMaxLength});
    if (!HasNameLettersOnly(nickname)) return WrongLetters();
    // The text states the digit limit itself, so it has to change together with HasPhoneNumber.
    if (HasPhoneNumber(nickname))
        return Texts::Get("Start_ERR_NICK_DIGITS", "Pas de numéro ni de date : 7 chiffres au plus.");
    if (PosesAsStaff(nickname))
        return Texts::Get("Start_ERR_NICK_STAFF", "Ce pseudo ferait croire que tu travailles pour le jeu.");
    return "";
}

Task<Outcome> ProfileCreator::Reserve(std::string nickname) {
    const auto reply = co_await Backend::Call("account_rename", RenameCall{nickname}, RetryPolicy::ForPlayer());
    // The session takes the new name only after the server has accepted it.
    if (reply) The<BackendSession>().Renamed(nickname);
    co_return reply.outcome;
}

std::string ProfileCreator::MessageFor(const Outcome& reserved) {
    if (reserved) return "";
    // Only a refusal carries a code worth reading here. Every other failure is shown as a
    // connection problem.
    if (reserved.end != Outcome::Refused)
        return Texts::Get("Start_ERR_NETWORK", "Connexion impossible. Vérifie ton réseau et réessaie.");
    if (reserved.code == "taken") return Texts::Get("Start_ERR_NICK_TAKEN", "Ce pseudo est déjà pris.");
    if (reserved.code == "invalid") return WrongLetters();
    // The player sees just a general text, so the log is where the unexpected code can be found.
    LogWarning("[ProfileCreator] Pseudo refusé par le serveur (" + reserved.code + ").");
    return Texts::Get("Start_ERR_UNKNOWN", "Une erreur est survenue. Réessaie.");
}

bool ProfileCreator::Create(const std::string& nickname, int teamId) {
    // The starters are handed out only once the profile exists, so a failed call leaves the
    // collection alone.
    if (!The<DataManager>().CreateProfile(nickname, teamId)) return false;
    The<CollectionService>().BeginWithStarters();
    LogInfo("Profil créé : " + nickname + ", équipe " + std::to_string(teamId));
    return true;
}

}  // namespace Vorlane
