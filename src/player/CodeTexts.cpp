/*
 * Turns the server's codes and the outcomes of calls into texts for the player.
 */
#include "player/CodeTexts.h"

#include <algorithm>

#include "base/Texts.h"

namespace Vorlane {

std::string TextFor(std::string_view code, std::span<const CodeText> texts) {
    auto found = std::ranges::find(texts, code, &CodeText::code);
    // Steps back from the end to the last entry, so `texts` must not be empty.
    if (found == texts.end()) --found;
    return Texts::Get(found->key, found->french);
}

std::string ExplainOutcome(const Outcome& outcome, std::span<const CodeText> refusals) {
    if (outcome || outcome.end == Outcome::Stale) return "";
    // Tested before the other failures, so that a full disk gets its own message.
    if (outcome.IsFullDisk())
        return Texts::Get("Phone_DiskFull",
                          "La mémoire de ton téléphone est pleine. Libère de la place, puis réessaie.");
    if (outcome.end == Outcome::Offline)
        return Texts::Get("Ranked_Offline", "Serveur injoignable. Vérifie ta connexion.");
    return TextFor(outcome.code, refusals);
}

}  // namespace Vorlane
