#pragma once
// The text that describes a clip. One sound per line: its kind, then its settings in any order.
//
//     length 0.5                              seconds
//     loop                                    the end continues into the beginning
//     loudness -18                            of the loudest tenth of a second, in dB; default: -18
//     room 0.2                                volume of the reverb
//     bell at 0.1 pitch E6 volume 0.5         one note of an instrument
//     noise low 300 high 2000 decay 0.1       a short noise between two frequencies
//     voices count 40 pitch 200 hold 0.5      a crowd that shouts, at random times
//     marimba every 0.2 play C4 . E4+G4 .     a tune, repeated until the end; "." is a rest
//     | D4 . F4 .                             continues the tune of the line above
//
// All sounds have: at (start), volume, attack, hold and decay; times in seconds. Sounds with a pitch also have: pitch
// (Hz or a note), to and glide (final pitch, and how fast it is reached), wobble and rate (vibrato in semitones, and
// how often per second). Instruments.cpp lists the instruments.

#include <map>
#include <string>
#include <string_view>
#include <vector>

struct Sound {
    std::string kind;
    std::map<std::string, float, std::less<>> settings;
    std::vector<std::vector<float>> tune;  // the pitches of each step

    float Get(std::string_view setting, float otherwise) const;
};

struct Recipe {
    float length = 1, loudness = -18, room = 0;
    bool loop = false;
    std::vector<Sound> sounds;

    /// Throws std::runtime_error with the number of an invalid line.
    static Recipe Read(std::string_view text);
};
