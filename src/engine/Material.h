#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "base/Color.h"
#include "engine/Texture.h"

namespace Vorlane {

struct Shader;

using MaterialValue = std::variant<float, Vec4, Color, std::shared_ptr<Texture>>;

/// Named shader values such as "_BaseColor" or "_BaseMap". A renderer's own block overrides its material's values.
class PropertyBlock {
public:
    void Set(std::string_view name, MaterialValue value);
    const MaterialValue* Find(std::string_view name) const;
    void Clear() { values.clear(); }
    bool Empty() const { return values.empty(); }

private:
    friend class Renderer3D;
    friend class Painter;
    std::vector<std::pair<std::string, MaterialValue>> values;
};

/// How a surface looks. Shaders by name:
///   "Ground"        a floor at y = 0: sun, very soft shadow, texture × _BaseColor; the cheapest to fill a screen with
///   "Lit"           sun, soft shadow, texture × _BaseColor, _Smoothness, _EmissionColor
///   "Matte"         vertex colour × _BaseColor in the sun, without texture, shadow or gloss: the cheapest of all
///   "Unlit"         texture × _BaseColor
///   "Volume"        vertex colour × _BaseColor, lit, drawn from both sides
///   "Sprites/Default"  vertex colour × texture × _BaseColor, blended, both sides, no depth written
///   "Net"           a goal net that ripples: _NetBounds, _NetWidth
///   "Filter/Forest", "Filter/Stone", "Filter/Blend"  change a picture, for Painter::Filter
/// Older names ("Standard", "UI/Default") stand for the nearest of these. _Color and _MainTex are other names of
/// _BaseColor and _BaseMap.
class Material {
public:
    /// Null, with a log line, when there is no such shader.
    static std::shared_ptr<Material> Make(std::string name, std::string_view shaderName);
    std::shared_ptr<Material> Copy(std::string name = "") const;

    std::string name;
    bool transparent = false;  // blended, drawn after all solid objects, the farthest first
    bool twoSided = false;
    int order = 0;  // among transparent objects: higher ones are drawn later

    void Set(std::string_view property, MaterialValue value);
    void SetColor(Color c) { Set("_BaseColor", c); }
    void SetTexture(std::shared_ptr<Texture> t) { Set("_BaseMap", std::move(t)); }
    std::shared_ptr<Texture> MainTexture() const;
    uint64_t Id() const { return id; }

private:
    friend class Renderer3D;
    friend class Painter;
    const Shader* shader = nullptr;
    PropertyBlock values;
    uint64_t id = 0;
};

}  // namespace Vorlane
