/*
 * Plays music, effects and voice lines through three audio sources, with levels and mutes kept in
 * the preferences. Setters store a level and call ApplyVolumes, which combines it with the master
 * level and, for music, with the fade and the hush. PlayMusic and StopMusic only set targets when
 * something is playing; OnFrame moves towards them and changes or stops the track once it is
 * silent.
 */
#include "ui/SoundManager.h"

#include <algorithm>
#include <string>

#include "engine/Preferences.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/World.h"

namespace Vorlane {
namespace {

constexpr float MusicShare = 0.6f;  // quieter than the effects
constexpr float DefaultLevel = 0.8f, LowestLevel = 0.0001f;

float Level(float volume) {
    return std::clamp(volume, LowestLevel, 1.0f);
}

}  // namespace

// Creates the manager on first need and keeps it across scenes, so callers needn't place one in a
// scene.
SoundManager& SoundManager::Here() {
    if (auto* sounds = Scenes::FindFirst<SoundManager>()) return *sounds;
    SceneObject& object = Scenes::NewObject("SoundManager");
    object.KeepAcrossScenes();
    return object.Add<SoundManager>();
}

void SoundManager::OnCreated() {
    effects = AddSibling<AudioSource>();
    music = Object().AddChild("Musique").Add<AudioSource>();
    voice = Object().AddChild("Voix").Add<AudioSource>();
    master = Level(Preferences::Float("Master", DefaultLevel));
    musicLevel = Level(Preferences::Float("Music", DefaultLevel));
    sfxLevel = Level(Preferences::Float("SFX", DefaultLevel));
    // Mutes are stored apart from the levels, so unmuting brings back the earlier volume. Voice
    // follows the effects in both.
    music->mute = Preferences::Int("MuteMusic") != 0;
    effects->mute = voice->mute = Preferences::Int("MuteSFX") != 0;
    ApplyVolumes();
}

// --- volumes ---

void SoundManager::ApplyVolumes() {
    // With the default levels and no fade or hush, music plays at 0.8 × 0.8 × 0.6 = 0.384 and
    // effects at 0.64.
    music->SetVolume(master * musicLevel * fade * (1 - hush) * MusicShare);
    effects->SetVolume(master * sfxLevel);
    voice->SetVolume(master * sfxLevel);
}

void SoundManager::SetLevel(float& level, std::string_view preference, float volume) {
    level = Level(volume);
    Preferences::Set(preference, level);
    ApplyVolumes();
}

void SoundManager::SetMasterVolume(float volume) {
    SetLevel(master, "Master", volume);
}
void SoundManager::SetMusicVolume(float volume) {
    SetLevel(musicLevel, "Music", volume);
}
void SoundManager::SetSFXVolume(float volume) {
    SetLevel(sfxLevel, "SFX", volume);
}

void SoundManager::MuteMusic(bool mute) {
    music->mute = mute;
    Preferences::Set("MuteMusic", int(mute));
}
void SoundManager::MuteSFX(bool mute) {
    effects->mute = voice->mute = mute;
    Preferences::Set("MuteSFX", int(mute));
}

// --- effects ---

std::shared_ptr<AudioClip> SoundManager::Prepare(std::string_view key) {
    return Resources::Load<AudioClip>("Audio/SFX/" + std::string(key));
}

void SoundManager::PlaySFX(std::string_view key, float pitch, float volume) {
    // Announced before the clip is looked up, hence also for a key that has no sound.
    Played(key);
    PlaySFX(Prepare(key), pitch, volume);
}

void SoundManager::PlaySFX(std::shared_ptr<AudioClip> clip, float pitch, float volume) {
    if (clip) effects->PlayOnce(std::move(clip), Clamp01(volume), pitch);
}

void SoundManager::PlayRandomSFX(std::span<const std::string_view> keys) {
    if (!keys.empty()) PlaySFX(keys[size_t(picks.Range(0, int(keys.size())))]);
}

void SoundManager::PlayVoice(std::string_view key) {
    auto line = Resources::Load<AudioClip>("Audio/Voice/" + std::string(key));
    // A missing line leaves the one being spoken alone; a line that is found cuts it off, as there
    // is a single voice source.
    if (!line) return;
    voice->Stop();
    voice->clip = std::move(line);
    voice->Play();
}

// --- music ---

void SoundManager::PlayMusic(std::string_view key, float seconds) {
    auto clip = Resources::Load<AudioClip>("Audio/Music/" + std::string(key));
    if (!clip) return;
    // Share of the full fade per second: 2 seconds give 0.5. The lower limit avoids a division by
    // zero.
    fadeSpeed = 1 / std::max(seconds, 0.01f);
    // Drops a track still waiting for its turn, so the latest request wins.
    next.reset();
    wantedFade = 1;
    if (music->clip == clip && music->Playing()) return;  // if it was fading out, it fades back in
    next = std::move(clip);
    if (!music->Playing())
        BeginNext();
    else
        wantedFade = 0;
}

void SoundManager::StopMusic(float seconds) {
    fadeSpeed = 1 / std::max(seconds, 0.01f);
    next.reset();
    wantedFade = 0;
}

void SoundManager::HushMusic(float seconds) {
    // Overlapping hushes don't add up: with 3 seconds left, a new one of 1 second changes nothing.
    hushedFor = std::max(hushedFor, seconds);
}

void SoundManager::BeginNext() {
    music->Stop();
    music->clip = std::move(next);
    music->loop = true;
    music->SetPitch(1);
    // Silent before Play, or the new track would start at the volume left over from the last one.
    fade = 0;
    wantedFade = 1;
    ApplyVolumes();
    music->Play();
}

void SoundManager::OnFrame() {
    hushedFor = std::max(0.0f, hushedFor - Time::RealDelta());
    if (const float wanted = hushedFor > 0 ? 1 : 0; hush != wanted) {
        // Music goes silent within 0.2 seconds but takes about 0.83 to return.
        hush = MoveTowards(hush, wanted, (wanted > 0 ? 5 : 1.2f) * Time::RealDelta());
        ApplyVolumes();
    }
    if (fade != wantedFade) {
        fade = MoveTowards(fade, wantedFade, fadeSpeed * Time::RealDelta());
        ApplyVolumes();
    }
    // The check of wantedFade protects a track that has just begun, whose fade is still 0.
    if (fade > 0 || wantedFade > 0 || !music->Playing()) return;
    if (next)
        BeginNext();
    else
        music->Stop();
}

}  // namespace Vorlane
