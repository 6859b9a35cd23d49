/*
 * Turns mistakes in a settings text into a SettingsError that people can act on. The checks
 * describe an entry by its JsonPath, and That adds the file name, the line and a readable form of
 * the path. CheckNames compares the text with the record written back as JSON, so the known names
 * needn't be listed anywhere.
 */
#include "base/SettingsFile.h"

#include <nlohmann/json.hpp>

namespace Vorlane {
namespace {

/// "wheel.prizes[5]", counted from 0
std::string NameOf(const JsonPath& path) {
    if (path.empty()) return "the file";
    std::string name;
    for (const std::string& step : path) {
        // The path doesn't tell keys from indices, so a step of digits alone is shown as an index.
        const bool index = step.find_first_not_of("0123456789") == step.npos;
        name += index ? "[" + step + "]" : (name.empty() ? "" : ".") + step;
    }
    return name;
}

/// The path to an entry that isn't in `known`, or an empty one.
JsonPath FindUnknown(const nlohmann::json& given, const nlohmann::json& known) {
    for (const auto& [name, value] : given.items()) {
        if (!given.is_array() && !known.contains(name)) return {name};
        if (!value.is_structured()) continue;
        // items() gives array indices as texts, hence stoul. `known` must have as many items as
        // `given`: operator[] on a constant value doesn't check.
        JsonPath path = FindUnknown(value, given.is_array() ? known[std::stoul(name)] : known[name]);
        if (path.empty()) continue;
        path.insert(path.begin(), name);
        return path;
    }
    return {};
}

}  // namespace

void SettingsFile::That(bool valid, const JsonPath& path, const std::string& complaint) const {
    // The line is only searched for on failure, so checks that pass stay cheap.
    if (valid) return;
    throw SettingsError(name + ", line " + std::to_string(LineOf(text, path)) + ": " + NameOf(path) + " " + complaint);
}

void SettingsFile::ThrowNoJson() const {
    std::string error = "unreadable";
    // Parses once more just for the message; "unreadable" remains if this parser accepts the text.
    try {
        (void)nlohmann::json::parse(text);
    } catch (const nlohmann::json::exception& e) {
        error = e.what();  // with its line
    }
    throw SettingsError(name + " isn't JSON: " + error);
}

void SettingsFile::CheckNames(const std::string& known) const {
    const JsonPath unknown = FindUnknown(nlohmann::json::parse(text), nlohmann::json::parse(known));
    That(unknown.empty(), unknown, "isn't a setting");
}

}  // namespace Vorlane
