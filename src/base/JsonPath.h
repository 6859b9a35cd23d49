#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "base/Json.h"

namespace Vorlane {

/// The path to a value in a JSON text, outermost first: keys, and array indices as texts.
using JsonPath = std::vector<std::string>;

/// Line, from 1, of the innermost part of the path that exists.
int LineOf(std::string_view json, const JsonPath& path);

/// The path to the innermost value of the wrong type. Empty when the whole record can be read.
template <class T>
JsonPath FindUnreadable(JsonView json, T value = {}) {
    if (JsonDetail::Read(json, value)) return {};
    JsonPath path;
    const auto check = [&](const std::string& step, JsonView part, const auto& example) {
        using Part = std::decay_t<decltype(example)>;
        Part ignored{};
        if (!path.empty() || JsonDetail::Read(part, ignored)) return;
        path = FindUnreadable<Part>(part);
        path.insert(path.begin(), step);
    };
    if constexpr (JsonDetail::IsVector<T>::value || JsonDetail::IsArray<T>::value) {
        for (size_t i = 0; json.IsArray() && i < json.Size(); ++i)
            check(std::to_string(i), json.At(i), typename T::value_type{});
    } else if constexpr (requires { value.VisitFields([](const char*, auto&) {}); }) {
        if (json.IsObject())
            value.VisitFields([&](const char* name, const auto& field) { check(name, json[name], field); });
    }
    return path;
}

}  // namespace Vorlane
