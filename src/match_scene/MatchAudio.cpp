/*
 * Forwards sound keys to an optional callback and swallows its standard exceptions, so a failing
 * sound can't interrupt its caller.
 */
#include "match_scene/MatchAudio.h"

#include <exception>

namespace Vorlane::Match::Runtime {

void MatchAudio::Effect(std::string_view key) {
    if (!PlayEffect) return;
    try {
        PlayEffect(key);
    } catch (const std::exception&) {
    }
}

}  // namespace Vorlane::Match::Runtime
