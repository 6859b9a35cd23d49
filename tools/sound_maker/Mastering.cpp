/*
 * Finishes a clip in place. AddReverb sends every sample through four parallel echoes, then
 * through two diffusers in a row, and adds the result to the sample. Master first removes rumble
 * so that it doesn't count as loudness, then scales the clip, bends its peaks and fades its ends.
 */
#include "Mastering.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/Math.h"

using namespace Vorlane;

namespace {

/// A comb filter: repeats the sound after a delay, quieter and with fewer high frequencies each time.
class Echo {
public:
    Echo(int delay, float feedback) : buffer(size_t(delay)), feedback(feedback) {}

    float Process(float in) {
        // The slot about to be overwritten holds what was stored exactly `delay` calls ago.
        const float out = buffer[at];
        filtered += 0.55f * (out - filtered);
        buffer[at] = in + filtered * feedback;
        at = (at + 1) % buffer.size();
        return out;
    }

private:
    Samples buffer;
    float feedback, filtered = 0;
    size_t at = 0;
};

/// An all-pass filter: blurs single echoes into reverb.
class Diffuser {
public:
    explicit Diffuser(int delay) : buffer(size_t(delay)) {}

    float Process(float in) {
        const float out = buffer[at] - in * 0.5f;
        buffer[at] = in + buffer[at] * 0.5f;
        at = (at + 1) % buffer.size();
        return out;
    }

private:
    Samples buffer;
    size_t at = 0;
};

void RemoveRumble(Samples& clip) {
    float low = 0;
    for (float& sample : clip) {
        low += 0.005f * (sample - low);  // below about 35 Hz
        sample -= low;
    }
}

/// The loudness of the loudest tenth of a second. Low tones count less, as they sound quieter.
float Loudness(const Samples& clip) {
    const size_t window = SampleRate / 10;
    float low = 0, loudest = 0;
    double sum = 0;
    Samples energy(clip.size());
    for (size_t i = 0; i < clip.size(); ++i) {
        low += 0.035f * (clip[i] - low);  // below about 250 Hz
        const float weighted = clip[i] - 0.7f * low;
        energy[i] = weighted * weighted;
        // Adds the newest value and removes the one that leaves the window, instead of summing it
        // anew for each sample. The sum is a double so that rounding errors don't build up. A clip
        // shorter than the window is still divided by all of it and counts as quieter.
        sum += energy[i] - (i >= window ? energy[i - window] : 0);
        loudest = std::max(loudest, float(sum / double(window)));
    }
    return std::sqrt(loudest);
}

/// Compresses peaks instead of cutting them off.
float Limit(float sample) {
    constexpr float knee = 0.6f, most = 0.88f;
    const float size = std::abs(sample);
    if (size <= knee) return sample;
    // The curve leaves the knee without a kink and never exceeds `most`: a sample of 1 becomes
    // about 0.85.
    return std::copysign(knee + (most - knee) * std::tanh((size - knee) / (most - knee)), sample);
}

}  // namespace

void AddReverb(Samples& clip, float share) {
    if (share <= 0) return;
    // Unequal delays keep the repetitions from falling together into an audible beat.
    std::array echoes = {Echo(1116, 0.78f), Echo(1277, 0.77f), Echo(1422, 0.76f), Echo(1617, 0.75f)};
    std::array diffusers = {Diffuser(556), Diffuser(225)};
    for (float& sample : clip) {
        float reverb = 0;
        for (Echo& echo : echoes) reverb += echo.Process(sample) * 0.35f;
        for (Diffuser& diffuser : diffusers) reverb = diffuser.Process(reverb);
        sample += reverb * share;
    }
}

void Master(Samples& clip, float loudness, bool loop) {
    if (!loop) RemoveRumble(clip);
    const float current = Loudness(clip);
    // A target of -20 dB means 0.1, so a clip measured at 0.05 is doubled. Silence gets 0 instead
    // of a division by zero.
    const float gain = current > 0 ? std::pow(10.0f, loudness / 20) / current : 0;
    for (float& sample : clip) sample = Limit(sample * gain);
    // Fades would leave a gap where the end of a loop meets its beginning.
    if (loop) return;
    const size_t fadeIn = std::min<size_t>(clip.size(), 20), fadeOut = std::min<size_t>(clip.size(), SampleRate / 40);
    for (size_t i = 0; i < fadeIn; ++i) clip[i] *= float(i) / float(fadeIn);
    for (size_t i = 0; i < fadeOut; ++i) clip[clip.size() - 1 - i] *= SmoothStep(float(i) / float(fadeOut));
}
