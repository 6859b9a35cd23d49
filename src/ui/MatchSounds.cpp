/*
 * Plays effects and looping music through two audio sources on one object that outlives scene
 * changes. PlayMusic and StopMusic set a wanted volume and a speed, and OnFrame moves the music's
 * volume there in real time.
 */
#include "ui/MatchSounds.h"

#include <algorithm>

#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "ui/MatchAudio.h"

namespace Vorlane {

constexpr float MusicVolume = 0.5f;  // under the sounds of play

MatchSounds& MatchSounds::Here() {
    if (auto* sounds = Scenes::FindFirst<MatchSounds>()) return *sounds;
    SceneObject& object = Scenes::NewObject("Sons");
    object.KeepAcrossScenes();
    return object.Add<MatchSounds>();
}

void MatchSounds::OnCreated() {
    effects = AddSibling<AudioSource>();
    music = Object().AddChild("Musique").Add<AudioSource>();
    music->loop = true;
    music->SetVolume(0);
}

std::shared_ptr<AudioClip> MatchSounds::Prepare(std::string_view key) {
    return Resources::Load<AudioClip>("Audio/SFX/" + std::string(key));
}

void MatchSounds::Play(std::string_view key, float pitch, float volume) {
    // Raised before the clip is loaded, so listeners hear of unknown names too.
    Played(key);
    if (auto clip = Prepare(key)) effects->PlayOnce(std::move(clip), volume * MatchAudio::EffectsVolume(), pitch);
}

void MatchSounds::PlayMusic(std::string_view key, float fade) {
    auto clip = Resources::Load<AudioClip>("Audio/Music/" + std::string(key));
    if (!clip) return;
    wantedMusic = MusicVolume;
    // A fade of 2 seconds gives 0.5 / 2 = 0.25 a second. The lower bound prevents a division by
    // zero.
    fadeSpeed = MusicVolume / std::max(fade, 0.01f);
    // The same clip goes on from where it is, and a fade-out under way turns back up.
    if (music->clip == clip && music->Playing()) return;
    music->Stop();
    music->clip = std::move(clip);
    music->SetVolume(0);
    music->Play();
}

void MatchSounds::StopMusic(float fade) {
    wantedMusic = 0;
    fadeSpeed = MusicVolume / std::max(fade, 0.01f);
}

void MatchSounds::OnFrame() {
    if (music->Volume() == wantedMusic) return;
    music->SetVolume(MoveTowards(music->Volume(), wantedMusic, fadeSpeed * Time::RealDelta()));
    // Stops only once the fade has reached silence.
    if (music->Volume() == 0) music->Stop();
}

}  // namespace Vorlane
