#include "Mastering.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/Math.h"

using namespace Vorlane;

namespace {

/// What comes back from the walls, duller each time.
class Echo {
public:
    Echo(int samples, float back) : line(size_t(samples)), back(back) {}

    float Feed(float in) {
        const float out = line[at];
        dull += 0.55f * (out - dull);
        line[at] = in + dull * back;
        at = (at + 1) % line.size();
        return out;
    }

private:
    Samples line;
    float back, dull = 0;
    size_t at = 0;
};

/// Blurs single echoes into a tail.
class Diffuser {
public:
    explicit Diffuser(int samples) : line(size_t(samples)) {}

    float Feed(float in) {
        const float out = line[at] - in * 0.5f;
        line[at] = in + line[at] * 0.5f;
        at = (at + 1) % line.size();
        return out;
    }

private:
    Samples line;
    size_t at = 0;
};

void RemoveRumble(Samples& clip) {
    float low = 0;
    for (float& sample : clip) {
        low += 0.005f * (sample - low);  // below about 35 Hz
        sample -= low;
    }
}

/// The loudest tenth of a second as an ear hears it, which makes little of deep tones.
float LoudestMoment(const Samples& clip) {
    const size_t window = SampleRate / 10;
    float low = 0, loudest = 0;
    double sum = 0;
    Samples heard(clip.size());
    for (size_t i = 0; i < clip.size(); ++i) {
        low += 0.035f * (clip[i] - low);  // below about 250 Hz
        const float ear = clip[i] - 0.7f * low;
        heard[i] = ear * ear;
        sum += heard[i] - (i >= window ? heard[i - window] : 0);
        loudest = std::max(loudest, float(sum / double(window)));
    }
    return std::sqrt(loudest);
}

/// Rounds peaks off instead of cutting them.
float Soften(float sample) {
    constexpr float knee = 0.6f, most = 0.88f;
    const float size = std::abs(sample);
    if (size <= knee) return sample;
    return std::copysign(knee + (most - knee) * std::tanh((size - knee) / (most - knee)), sample);
}

}  // namespace

void AddRoom(Samples& clip, float share) {
    if (share <= 0) return;
    std::array echoes = {Echo(1116, 0.78f), Echo(1277, 0.77f), Echo(1422, 0.76f), Echo(1617, 0.75f)};
    std::array diffusers = {Diffuser(556), Diffuser(225)};
    for (float& sample : clip) {
        float tail = 0;
        for (Echo& echo : echoes) tail += echo.Feed(sample) * 0.35f;
        for (Diffuser& diffuser : diffusers) tail = diffuser.Feed(tail);
        sample += tail * share;
    }
}

void Master(Samples& clip, float loudness, bool loop) {
    if (!loop) RemoveRumble(clip);
    const float moment = LoudestMoment(clip);
    const float gain = moment > 0 ? std::pow(10.0f, loudness / 20) / moment : 0;
    for (float& sample : clip) sample = Soften(sample * gain);
    if (loop) return;
    const size_t in = std::min<size_t>(clip.size(), 20), out = std::min<size_t>(clip.size(), SampleRate / 40);
    for (size_t i = 0; i < in; ++i) clip[i] *= float(i) / float(in);
    for (size_t i = 0; i < out; ++i) clip[clip.size() - 1 - i] *= SmoothStep(float(i) / float(out));
}
