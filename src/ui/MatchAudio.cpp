/*
 * Hands effect keys to PlayEffect, when set; its standard exceptions end here.
 */
#include "ui/MatchAudio.h"

#include <exception>

namespace Vorlane {

void MatchAudio::Effect(std::string_view key) {
    if (!PlayEffect) return;
    try {
        PlayEffect(key);
    } catch (const std::exception&) {
    }
}

}  // namespace Vorlane
