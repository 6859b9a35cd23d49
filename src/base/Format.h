#pragma once
// Composite texts as translators write them: "{0}", "{1:00}", "{0:0.#}", "{3:F2}", "{0:D4}"; "{{" and "}}" are braces.
// Without arguments a text stays as it is, braces included. Halves round away from zero, as players expect.

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

namespace Vorlane {

class FormatArg {
public:
    FormatArg(int v) : value(int64_t(v)) {}
    FormatArg(int64_t v) : value(v) {}
    FormatArg(float v) : value(v) {}
    FormatArg(double v) : value(v) {}
    FormatArg(const char* v) : value(std::string(v)) {}
    FormatArg(std::string v) : value(std::move(v)) {}
    FormatArg(std::string_view v) : value(std::string(v)) {}

    std::variant<int64_t, float, double, std::string> value;
};

/// The decimal sign of formatted numbers: a comma in French, Spanish and German. Set with the language.
void SetDecimalComma(bool comma);
bool DecimalComma();

/// None when the pattern is broken or names an argument that isn't there.
std::optional<std::string> TryFormat(std::string_view pattern, std::initializer_list<FormatArg> args);
/// The pattern itself when it can't be filled.
std::string Format(std::string_view pattern, std::initializer_list<FormatArg> args);
/// One number by a pattern such as "0.#", "00", "0.00", "F2"; `comma` overrides the language's sign.
std::string FormatNumber(double value, std::string_view pattern, std::optional<bool> comma = {});

}  // namespace Vorlane
