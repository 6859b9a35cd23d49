/*
 * Keeps shader values by name and makes materials around a shader that is looked up by name.
 * Setting and finding both translate older property names first, so a value set as _Color is found
 * as _BaseColor. Copies go through Make too, which gives them their own id.
 */
#include "engine/Material.h"

#include <algorithm>
#include <atomic>

#include "base/Log.h"
#include "engine/Shader.h"

namespace Vorlane {
namespace {

/// Older names of the same values.
std::string_view Canonical(std::string_view property) {
    if (property == "_Color") return "_BaseColor";
    if (property == "_MainTex") return "_BaseMap";
    if (property == "_MainTex_ST") return "_BaseMap_ST";
    return property;
}

}  // namespace

// --- property blocks ---

void PropertyBlock::Set(std::string_view name, MaterialValue value) {
    name = Canonical(name);
    for (auto& [known, old] : values)
        if (known == name) {
            old = std::move(value);
            return;
        }
    values.emplace_back(name, std::move(value));
}

// The pointer leads into the list: adding a new name or clearing the block can invalidate it.
const MaterialValue* PropertyBlock::Find(std::string_view name) const {
    name = Canonical(name);
    for (const auto& [known, value] : values)
        if (known == name) return &value;
    return nullptr;
}

// --- materials ---

std::shared_ptr<Material> Material::Make(std::string name, std::string_view shaderName) {
    const Shader* shader = FindShader(shaderName);
    if (!shader) {
        LogWarning("[Material] No such shader: " + std::string(shaderName));
        return nullptr;
    }
    // Atomic, so that materials made on several threads at once get different ids. The first is 1.
    static std::atomic<uint64_t> last = 0;
    auto material = std::make_shared<Material>();
    material->name = std::move(name);
    material->shader = shader;
    material->transparent = shader->blended;
    material->twoSided = shader->twoSided;
    material->id = ++last;
    return material;
}

std::shared_ptr<Material> Material::Copy(std::string newName) const {
    auto copy = Make(newName.empty() ? name : std::move(newName), shader->name);
    if (!copy) return nullptr;
    // Make took these two from the shader, but this material may have changed them since.
    copy->transparent = transparent;
    copy->twoSided = twoSided;
    copy->order = order;
    copy->values = values;
    return copy;
}

void Material::Set(std::string_view property, MaterialValue value) {
    values.Set(property, std::move(value));
}

std::shared_ptr<Texture> Material::MainTexture() const {
    const MaterialValue* value = values.Find("_BaseMap");
    // Null when the property holds a number or a colour instead of a texture.
    const auto* texture = value ? std::get_if<std::shared_ptr<Texture>>(value) : nullptr;
    return texture ? *texture : nullptr;
}

}  // namespace Vorlane
