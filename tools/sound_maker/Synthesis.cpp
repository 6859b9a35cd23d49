/*
 * Turns a recipe into a finished clip by adding up sounds, computed sample by sample, in one
 * shared buffer. Render has a Mixer fill that buffer and then passes the result to Master. Inside
 * the mixer, a sound's kind and tune decide whether it becomes notes, noise or voices, and all of
 * these end in AddSample. Random numbers come from a seed fixed by the sound's place in the
 * recipe, so the order of draws shapes the result.
 */
#include "Synthesis.h"

#include <algorithm>
#include <cmath>

#include "Instruments.h"
#include "Mastering.h"
#include "base/Math.h"
#include "base/Random.h"

using namespace Vorlane;

namespace {

constexpr float Step = 1.0f / SampleRate;

/// A two-pole filter: `low`, `band` and the result of `Process` are the parts below, around and above a frequency.
struct Filter {
    float low = 0, band = 0;

    float Process(float in, float frequency, float damping) {
        // The cap, about 6785 Hz, keeps f below 0.93, since this kind of filter becomes unstable
        // when f grows large. A cutoff of 8000 therefore acts as 6785.
        const float f = 2 * std::sin(Pi * std::min(frequency, SampleRate / 6.5f) * Step);
        low += f * band;
        const float high = in - low - damping * band;
        band += f * high;
        return high;
    }
};

/// The volume over time: rises during the attack, stays during the hold, then falls by 60 dB during the decay.
struct Envelope {
    float attack, hold, decay;

    Envelope(const Sound& sound, float attack, float decay)
        : attack(sound.Get("attack", attack)), hold(sound.Get("hold", 0)), decay(sound.Get("decay", decay)) {}
    float At(float t) const { return Rise(t) * Fall(t, decay); }
    float Rise(float t) const { return t < attack ? SmoothStep(t / attack) : 1; }
    // e^-6.9 is about 0.001, or -60 dB, reached `over` seconds after the hold ends. Before the
    // decay starts, max keeps the exponent at 0 and the result at 1.
    float Fall(float t, float over) const { return std::exp(-6.9f * std::max(0.0f, t - attack - hold) / over); }
    float End(float over) const { return attack + hold + over * 1.2f; }
};

class Mixer {
public:
    Mixer(const Recipe& recipe) : recipe(recipe), roundLength(int(recipe.length * SampleRate)) {
        mix.resize(size_t(roundLength) * (recipe.loop ? 2 : 1));
    }

    // A loop is generated twice in a row, and the second round kept: so sounds that last beyond the end continue at its
    // beginning.
    Samples Mix() {
        uint64_t seed = 1;
        for (const Sound& sound : recipe.sounds) {
            // Both rounds of a sound get the same seed, so the second repeats the first while the
            // tail of the first still sounds under it.
            ++seed;
            // Noise with a decay of 0 or none has no end of its own, so one call fills the whole
            // buffer, both rounds included.
            if (sound.kind == "noise" && sound.Get("decay", 0) == 0)
                AddSteadyNoise(sound, seed);
            else
                for (int round = 0; round < (recipe.loop ? 2 : 1); ++round) AddSound(sound, round * roundLength, seed);
        }
        // The reverb must come before the cut, so that echoes from the first round reach into the
        // kept one.
        AddReverb(mix, recipe.room);
        if (recipe.loop) mix.erase(mix.begin(), mix.begin() + roundLength);
        return std::move(mix);
    }

private:
    void AddSound(const Sound& sound, int from, uint64_t seed) {
        Random random(seed);
        const int start = from + int(sound.Get("at", 0) * SampleRate);
        if (sound.kind == "voices") return AddVoices(sound, start, random);
        if (sound.tune.empty()) return AddNote(sound, start, sound.Get("pitch", 440), 1, random);
        const float interval = sound.Get("every", 1);
        // The 0.001 keeps rounding from adding a note right at the end: with `every` 0.5, `at` 0
        // and a length of 2, steps 0 to 3 play.
        for (size_t step = 0; float(step) * interval < recipe.length - sound.Get("at", 0) - 0.001f; ++step) {
            // Small random differences, so that it sounds played by hand.
            const float force = random.Range(0.8f, 1.0f);
            const int late = int(random.Range(0.0f, 0.006f) * SampleRate);
            for (float pitch : sound.tune[step % sound.tune.size()])
                AddNote(sound, start + int(float(step) * interval * SampleRate) + late, pitch, force, random);
        }
    }

    void AddNote(const Sound& sound, int start, float pitch, float force, Random& random) {
        if (sound.kind == "noise") return AddNoise(sound, start, force, random);
        const Instrument& instrument = *FindInstrument(sound.kind);
        for (const Partial& partial : instrument.partials) AddPartial(sound, instrument, partial, start, pitch, force);
        if (instrument.knock <= 0) return;
        // The knock is a short burst of noise whose band follows the pitch: 660 to 2640 Hz for
        // 440, but 300 to 2500 for 200. AddNoise applies the force, so the volume leaves it out.
        Sound knock{"noise", {{"low", pitch * 1.5f}, {"high", std::max(2500.0f, pitch * 6)}, {"decay", 0.02f}}, {}};
        knock.settings["volume"] = sound.Get("volume", 1) * instrument.knock;
        AddNoise(knock, start, force, random);
    }

    void AddPartial(const Sound& sound, const Instrument& instrument, const Partial& partial, int start, float pitch,
                    float force) {
        const Envelope envelope(sound, instrument.attack, instrument.partials[0].decay);
        // The recipe's decay replaces that of the first partial, and the others keep their
        // proportion to it: with partials of 2 and 1 s, a decay of 1 shortens the second to 0.5.
        const float decay = partial.decay * envelope.decay / instrument.partials[0].decay;
        const float volume = sound.Get("volume", 1) * partial.volume * force;
        const float to = sound.Get("to", pitch), glide = sound.Get("glide", 0.05f);
        const float wobble = sound.Get("wobble", 0) / 12, rate = sound.Get("rate", 6);
        float phase = 0;
        for (int i = 0; i < int(envelope.End(decay) * SampleRate); ++i) {
            const float t = float(i) * Step;
            float now = to == pitch ? pitch : to + (pitch - to) * std::exp(-t / glide);
            if (wobble > 0) now *= std::exp2(wobble * std::sin(2 * Pi * rate * t));
            // Tones above half the sample rate would fold back as false lower ones, so the partial
            // ends at 19845 Hz.
            if (now * partial.ratio > SampleRate * 0.45f) break;
            // Summing the phase keeps the wave continuous while the frequency changes. Just the
            // fraction is kept, since a growing float loses precision.
            phase += now * partial.ratio * Step;
            phase -= std::floor(phase);
            AddSample(start + i, std::sin(2 * Pi * phase) * volume * envelope.Rise(t) * envelope.Fall(t, decay));
        }
    }

    void AddNoise(const Sound& sound, int start, float force, Random& random) {
        const Envelope envelope(sound, 0.001f, 0.1f);
        const float low = sound.Get("low", 200), high = sound.Get("high", 8000), to = sound.Get("to", high);
        const float glide = sound.Get("glide", 0.05f), volume = sound.Get("volume", 1) * force;
        Filter lowPass, highPass;
        for (int i = 0; i < int(envelope.End(envelope.decay) * SampleRate); ++i) {
            const float t = float(i) * Step;
            lowPass.Process(random.Range(-1.0f, 1.0f), to + (high - to) * std::exp(-t / glide), 1.2f);
            AddSample(start + i, highPass.Process(lowPass.low, low, 1.2f) * volume * envelope.At(t));
        }
    }

    /// Continuous noise, such as wind or a crowd, whose volume varies slowly. Repeats exactly in a loop.
    void AddSteadyNoise(const Sound& sound, uint64_t seed) {
        const float low = sound.Get("low", 200), high = sound.Get("high", 8000), volume = sound.Get("volume", 1);
        const float swell = sound.Get("swell", 0);
        Random random(seed);
        Filter lowPass, highPass;
        for (size_t i = 0; i < mix.size(); ++i) {
            // The second round draws the same numbers again but keeps the filters' state, so its
            // start follows on from the end of a round, as it must where the loop joins.
            if (i == size_t(roundLength)) random = Random(seed);
            const float round = 2 * Pi * float(i % size_t(roundLength)) / float(roundLength);
            // Whole numbers of waves per round make both ends meet. The weights add up to 1, so a
            // swell of 0.5 keeps the volume factor within 0.5 to 1.5.
            const float variation =
                std::sin(3 * round) * 0.5f + std::sin(5 * round + 1) * 0.3f + std::sin(11 * round + 2) * 0.2f;
            lowPass.Process(random.Range(-1.0f, 1.0f), high, 1.2f);
            AddSample(int(i), highPass.Process(lowPass.low, low, 1.2f) * volume * (1 + swell * variation));
        }
    }

    void AddVoices(const Sound& sound, int start, Random& random) {
        const float spread = sound.Get("spread", recipe.length);
        for (int i = 0; i < int(sound.Get("count", 20)); ++i)
            AddVoice(sound, start + int(random.Range(0.0f, spread) * SampleRate), random);
    }

    /// A sawtooth tone with the two main resonances of an open mouth.
    void AddVoice(const Sound& sound, int start, Random& random) {
        const Envelope envelope(sound, 0.08f, 0.4f);
        const float size = random.Range(0.75f, 1.5f), pace = random.Range(0.8f, 1.25f);
        const float pitch = sound.Get("pitch", 200) * size, to = sound.Get("to", sound.Get("pitch", 200)) * size;
        const float glide = sound.Get("glide", 0.2f), volume = sound.Get("volume", 1) * random.Range(0.3f, 1.0f);
        const float open = random.Range(480.0f, 760.0f), bright = random.Range(950.0f, 1500.0f);
        const float shake = random.Range(4.0f, 7.0f);
        Filter first, second;
        float phase = random.Value();
        // Pace speeds up the envelope but not the glide: the default 0.56 s becomes 0.448 s at a
        // pace of 1.25. The division here must match the `t * pace` below, or the tail is cut
        // short.
        for (int i = 0; i < int(envelope.End(envelope.decay) / pace * SampleRate); ++i) {
            const float t = float(i) * Step;
            const float now = to + (pitch - to) * std::exp(-t / glide);
            phase += now * (1 + 0.015f * std::sin(2 * Pi * shake * t)) * Step;
            phase -= std::floor(phase);
            const float tone = phase * 2 - 1 + random.Range(-0.4f, 0.4f);
            first.Process(tone, open, 0.18f);
            second.Process(tone, bright, 0.15f);
            AddSample(start + i, (first.band + second.band * 0.5f) * volume * envelope.At(t * pace));
        }
    }

    // Samples outside the buffer are dropped, so callers needn't shorten tails that run past the
    // end.
    void AddSample(int at, float value) {
        if (at >= 0 && size_t(at) < mix.size()) mix[size_t(at)] += value;
    }

    const Recipe& recipe;
    int roundLength;  // samples of one round
    Samples mix;
};

}  // namespace

Samples Render(const Recipe& recipe) {
    Samples clip = Mixer(recipe).Mix();
    Master(clip, recipe.loudness, recipe.loop);
    return clip;
}
