#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "base/Json.h"

namespace Vorlane {

/// Where something stands in a JSON text: keys, and indices as texts, from the outside in.
using JsonPath = std::vector<std::string>;

/// Counted from 1; of the innermost part of the path that is there.
int LineOf(std::string_view json, const JsonPath& path);

/// The innermost value that a record can't take. Empty when it can be read as a whole.
template <class T>
JsonPath FindUnreadable(JsonView json, T value = {}) {
    if (JsonDetail::Read(json, value)) return {};
    JsonPath path;
    const auto look = [&](const std::string& step, JsonView part, const auto& like) {
        if (!path.empty()) return;
        std::decay_t<decltype(like)> fresh{};
        if (JsonDetail::Read(part, fresh)) return;
        path = FindUnreadable<std::decay_t<decltype(like)>>(part);
        path.insert(path.begin(), step);
    };
    if constexpr (JsonDetail::IsVector<T>::value || JsonDetail::IsArray<T>::value) {
        for (size_t i = 0; json.IsArray() && i < json.Size(); ++i)
            look(std::to_string(i), json.At(i), typename T::value_type{});
    } else if constexpr (requires { value.VisitFields([](const char*, auto&) {}); }) {
        if (json.IsObject())
            value.VisitFields([&](const char* name, const auto& field) { look(name, json[name], field); });
    }
    return path;
}

}  // namespace Vorlane
