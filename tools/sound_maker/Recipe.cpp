/*
 * Turns the text of a recipe into its settings and sounds, line by line. ReadLine recognises the
 * kind of line and passes on the same stream of words, so ReadSound and ReadTune continue where
 * the reader before them stopped. Errors travel as exceptions to Recipe::Read, which puts the line
 * number in front.
 */
#include "Recipe.h"

#include <cmath>
#include <set>
#include <sstream>
#include <stdexcept>

#include "Instruments.h"

namespace {

/// Hz from "440", "A4", "F#3" or "Bb3".
float Pitch(const std::string& word) {
    // A letter's position is its distance from C in semitones: D is 2, F is 5, A is 9. The spaces
    // stand for the black keys.
    static const std::string letters = "C D EF G A B";
    const size_t letter = letters.find(word[0]);
    if (letter == std::string::npos || word[0] == ' ') return std::stof(word);
    size_t next = 1;
    int note = int(letter);
    if (word[next] == '#') ++note, ++next;
    if (word[next] == 'b') --note, ++next;
    // Counts semitones from A4. "F#3" gives 6 - 9 - 12 = -15, which is about 185 Hz.
    return 440 * std::exp2(float(note - 9 + 12 * (std::stoi(word.substr(next)) - 4)) / 12);
}

void ReadTune(std::istringstream& words, std::vector<std::vector<float>>& tune) {
    for (std::string step; words >> step;) {
        if (step == "|") continue;
        // Added before the step is examined, so a rest becomes an empty chord and keeps its place
        // in time.
        std::vector<float>& chord = tune.emplace_back();
        std::istringstream notes(step);
        for (std::string note; step != "." && std::getline(notes, note, '+');) chord.push_back(Pitch(note));
    }
}

Sound ReadSound(const std::string& kind, std::istringstream& words) {
    static const std::set<std::string> known = {"at",    "volume", "attack", "hold",   "decay", "pitch",
                                                "to",    "glide",  "rate",   "wobble", "low",   "high",
                                                "count", "every",  "spread", "swell"};
    if (kind != "noise" && kind != "voices" && !FindInstrument(kind))
        throw std::runtime_error("unknown sound \"" + kind + "\"");
    Sound sound{kind, {}, {}};
    for (std::string name, value; words >> name;) {
        if (name == "play") {
            // Takes all remaining words, so settings must come before "play".
            ReadTune(words, sound.tune);
            break;
        }
        if (!known.contains(name) || !(words >> value))
            throw std::runtime_error("unknown setting, or no value: \"" + name + "\"");
        // All values go through Pitch, so any of them may be a number or a note. A repeated
        // setting replaces the earlier one.
        sound.settings[name] = Pitch(value);
    }
    if (!sound.tune.empty() && !(sound.Get("every", 0) > 0)) throw std::runtime_error("a tune needs \"every\"");
    return sound;
}

void ReadLine(Recipe& recipe, const std::string& line) {
    std::istringstream words(line);
    std::string first;
    if (!(words >> first) || first[0] == '#') return;
    // Continues a tune only if the last sound has a step time; otherwise "|" is treated as a
    // sound's kind and rejected.
    if (first == "|" && !recipe.sounds.empty() && recipe.sounds.back().Get("every", 0) > 0)
        return ReadTune(words, recipe.sounds.back().tune);
    if (first == "loop") {
        recipe.loop = true;
        return;
    }
    float* const number = first == "length"     ? &recipe.length
                          : first == "loudness" ? &recipe.loudness
                          : first == "room"     ? &recipe.room
                                                : nullptr;
    if (!number)
        recipe.sounds.push_back(ReadSound(first, words));
    else if (!(words >> *number))
        throw std::runtime_error("a number is missing");
}

}  // namespace

float Sound::Get(std::string_view setting, float otherwise) const {
    const auto found = settings.find(setting);
    return found == settings.end() ? otherwise : found->second;
}

Recipe Recipe::Read(std::string_view text) {
    Recipe recipe;
    std::istringstream lines{std::string(text)};
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        ++number;
        try {
            ReadLine(recipe, line);
        } catch (const std::exception& error) {
            throw std::runtime_error("line " + std::to_string(number) + ": " + error.what());
        }
    }
    // Checked after the last line, as the length may stand anywhere; without one, the default of 1
    // applies. Written this way round, the condition also rejects NaN.
    if (!(recipe.length > 0 && recipe.length <= 120)) throw std::runtime_error("length must be up to 120 seconds");
    return recipe;
}
