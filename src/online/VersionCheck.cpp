/*
 * Asks the server whether this version and its match protocol may play online, and keeps the text
 * that explains a refusal. Allowed() does the asking before a match; DemandsUpdate() handles
 * refusals that come from other requests. Both report a required update through TellToUpdate(),
 * which sets the text before it raises the event, so listeners can already read Failure().
 */
#include "online/VersionCheck.h"

#include "backend/Backend.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "engine/Input.h"

namespace Vorlane {

CompatibilityCall VersionCheck::ThisGame() {
    return {.client_version = Device::Version(), .match_protocol = MatchProtocol};
}

std::string VersionCheck::Unreachable() {
    return Texts::Get("Ranked_Offline", "Serveur injoignable. Vérifie ta connexion.");
}

std::string VersionCheck::UpdateRequiredText() {
    return Texts::Get("Update_Required", "Mise à jour obligatoire pour jouer en ligne.");
}

Task<bool> VersionCheck::Allowed() {
    failure = Unreachable();
    const auto reply =
        co_await Backend::Call<Compatibility>("client_compatibility", ThisGame(), RetryPolicy::ForPlayer());
    if (reply.outcome.end != Outcome::Offline)
        failure = Texts::Get("Update_Unknown", "Impossible de vérifier la compatibilité avec le serveur. Réessaie.");
    if (!reply) {
        LogWarning("[Compatibility] Vérification impossible : " + reply.outcome.code);
        co_return false;
    }
    if (reply->error == UpdateRequired) TellToUpdate(reply->minimum_version);
    // The server's consent isn't enough: the protocol that it names must also equal the one built
    // into this game.
    if (!reply->compatible || reply->match_protocol != MatchProtocol) co_return false;
    failure.clear();
    co_return true;
}

bool VersionCheck::DemandsUpdate(const std::string& reason) {
    // A search within the text, so the code is also found inside a longer reason.
    if (reason.find(UpdateRequired) == reason.npos) return false;
    TellToUpdate("");
    return true;
}

void VersionCheck::TellToUpdate(const std::string& minimum) {
    failure = UpdateRequiredText();
    UpdateNeeded(minimum);
}

}  // namespace Vorlane
