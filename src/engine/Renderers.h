#pragma once
// The components that draw in the 3D world.

#include <memory>
#include <vector>

#include "engine/Component.h"
#include "engine/Material.h"
#include "engine/Mesh.h"

namespace Vorlane {

class Renderer3D;

/// What a world holds to draw, in the order of creation. Renderers, cameras and suns enter and leave it themselves.
struct Drawables {
    std::vector<class Renderer*> renderers;
    std::vector<class Camera*> cameras;
    std::vector<class Sun*> suns;
    static std::shared_ptr<Drawables> Current();  // null when no game runs
};

/// The box around a turned and stretched box.
Bounds Placed(const Bounds& local, const Mat4& place);

class Renderer : public Component {
public:
    Renderer();
    ~Renderer() override;
    std::vector<std::shared_ptr<Material>> materials;  // one a part of the mesh; the last serves the rest
    bool castShadows = true, receiveShadows = true;

    std::shared_ptr<Material> MainMaterial() const { return materials.empty() ? nullptr : materials[0]; }
    /// Laid over the materials: index −1 for all parts, or one part's own on top.
    PropertyBlock& Properties(int part = -1);
    virtual Bounds WorldBounds() const = 0;

protected:
    friend class Renderer3D;
    std::vector<std::pair<int, PropertyBlock>> blocks;

private:
    /// Hands itself to the right Renderer3D::Add.
    virtual void DrawInto(Renderer3D& picture) = 0;
    std::shared_ptr<Drawables> listedIn;
};

class MeshRenderer : public Renderer {
public:
    MeshRenderer() = default;
    MeshRenderer(std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material) : mesh(std::move(mesh)) {
        materials.push_back(std::move(material));
    }
    std::shared_ptr<Mesh> mesh;
    Bounds WorldBounds() const override;

private:
    void DrawInto(Renderer3D& picture) override;
};

/// A flat picture standing in the world, in the object's x-y plane.
class SpriteRenderer : public Renderer {
public:
    std::shared_ptr<Sprite> sprite;
    Color color;
    int order = 0;
    Bounds WorldBounds() const override;

private:
    void DrawInto(Renderer3D& picture) override;
};

/// Width along a line or a life, from 0 to 1, straight between the keys.
struct Curve {
    struct Key {
        float at, value;
    };
    std::vector<Key> keys{{0, 1}};
    bool soft = false;  // level at every key instead, with gentle slopes between
    Curve() = default;
    Curve(float constant) : keys{{0, constant}} {}
    Curve(std::initializer_list<Key> k) : keys(k) {}
    float At(float t) const;
};

/// A ribbon through points that always faces the camera.
class LineRenderer : public Renderer {
public:
    std::vector<Vec3> points;
    bool worldSpace = true, closed = false;
    Curve width{1.0f};
    float widthScale = 0.1f;  // not changed by the object's own scale
    Color startColor, endColor;
    Bounds WorldBounds() const override;

private:
    void DrawInto(Renderer3D& picture) override;
};

class TrailRenderer : public Renderer {
public:
    float time = 0.5f, minimumDistance = 0.05f, widthScale = 0.1f;
    Curve width{{0, 1}, {1, 0}};
    Color startColor, endColor = Color(1, 1, 1, 0);
    bool emitting = true;
    void Clear() { points.clear(); }
    Bounds WorldBounds() const override;

private:
    friend class Renderer3D;
    void OnLateFrame() override;
    void DrawInto(Renderer3D& picture) override;
    struct Point {
        Vec3 place;
        float born;
    };
    std::vector<Point> points;
};

/// The eye. The first active one is the scene's main camera.
class Camera : public Component {
public:
    Camera();
    ~Camera() override;
    static Camera* Main();

    bool orthographic = false;
    float halfHeight = 5, fieldOfView = 40;  // orthographic half size; vertical degrees
    float closeness = 1;                     // enlarges the picture; whoever frames a view need not know
    Vec2 closeTo{0};                         // about this point, as PlaceInPicture gives it
    float nearPlane = 0.1f, farPlane = 200;
    Area viewport{0, 0, 1, 1};  // share of the screen
    // Of the finished picture, stretched over the whole: it may shake without being drawn anew. Fingers aim as if it
    // stood still, and the interface does.
    Area shown{0, 0, 1, 1};
    Color background{0.1f, 0.16f, 0.2f};
    uint32_t layers = ~0u;
    struct Grading {  // last touch on the whole picture, interface excepted
        bool on = false;
        float contrast = 0, saturation = 0;  // −100..100
        Color filter;
    } grading;

    float Aspect() const;
    Mat4 View() const;  // here the hand changes: the camera's own space looks along −z
    Mat4 Projection() const;
    Vec2 PlaceInPicture(Vec3 world) const;  // -1 to 1 both ways, closeness aside
    Vec3 WorldToScreen(Vec3 world) const;   // pixels; z is the distance ahead, negative behind
    struct Ray {
        Vec3 origin, direction;
    };
    Ray ScreenRay(Vec2 pixel) const;

private:
    std::shared_ptr<Drawables> listedIn;
};

/// The one light that casts shadows. It shines along its object's forward.
class Sun : public Component {
public:
    Sun();
    ~Sun() override;
    Color color{1.0f, 0.95f, 0.86f};
    float intensity = 1;
    Color sky{0.62f, 0.66f, 0.72f}, ground{0.36f, 0.36f, 0.28f};  // what the shade still gets, from above and below
    float shadowStrength = 0.75f;
    Bounds shadowArea{{0, 0, 0}, {16, 4, 12}};  // what the shadows must cover

private:
    std::shared_ptr<Drawables> listedIn;
};

}  // namespace Vorlane
