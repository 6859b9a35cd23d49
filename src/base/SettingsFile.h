#pragma once
#include <stdexcept>
#include <string>
#include <string_view>

#include "base/JsonPath.h"

namespace Vorlane {

struct SettingsError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// Reads a JSON file that people edit. Its errors name the line and the entry:
///
///     const SettingsFile file("server.json", text);
///     const auto settings = file.Read<ServerSettings>();
///     file.That(settings.price > 0, {"price"}, "must be above 0");
class SettingsFile {
public:
    SettingsFile(std::string name, std::string_view text) : name(std::move(name)), text(text) {}

    /// Throws SettingsError if the record can't be read or the text has entries that the record doesn't know: a
    /// misspelt entry would have no effect.
    template <class Record>
    Record Read() const {
        const auto document = JsonDocument::Parse(text);
        if (!document) ThrowNoJson();
        Record record;
        if (!JsonDetail::Read(document->Root(), record))
            That(false, FindUnreadable<Record>(document->Root()), "has the wrong type");
        CheckNames(ToJson(record));
        return record;
    }

    /// Throws SettingsError unless `valid`.
    void That(bool valid, const JsonPath& path, const std::string& complaint) const;

private:
    [[noreturn]] void ThrowNoJson() const;
    void CheckNames(const std::string& known) const;

    std::string name;
    std::string_view text;
};

}  // namespace Vorlane
