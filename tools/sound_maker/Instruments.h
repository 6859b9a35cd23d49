#pragma once
#include <string_view>
#include <vector>

/// One of the tones that a struck or blown thing gives off together.
struct Partial {
    float ratio;  // to the pitch
    float volume;
    float decay;  // seconds until it is 60 dB down
};

struct Instrument {
    std::string_view name;
    float attack;  // seconds
    float knock;   // volume of the noise of being struck
    std::vector<Partial> partials;
};

/// Null for an unknown name.
const Instrument* FindInstrument(std::string_view name);
