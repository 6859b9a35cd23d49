#pragma once
// The components that draw in the 3D world.

#include <memory>
#include <vector>

#include "engine/Component.h"
#include "engine/Material.h"
#include "engine/Mesh.h"

namespace Vorlane {

class Renderer3D;

/// All renderers, cameras and suns of a world, in the order of creation. They add and remove themselves.
struct Drawables {
    std::vector<class Renderer*> renderers;
    std::vector<class Camera*> cameras;
    std::vector<class Sun*> suns;
    static std::shared_ptr<Drawables> Current();  // null when no game runs
};

/// Axis-aligned box around `local` after the transform `place`.
Bounds TransformBounds(const Bounds& local, const Mat4& place);

class Renderer : public Component {
public:
    Renderer();
    ~Renderer() override;
    std::vector<std::shared_ptr<Material>> materials;  // one per part of the mesh; further parts use the last one
    bool castShadows = true, receiveShadows = true;

    std::shared_ptr<Material> MainMaterial() const { return materials.empty() ? nullptr : materials[0]; }
    /// Values that override the materials': for all parts (−1), or for one part, which takes precedence.
    PropertyBlock& Properties(int part = -1);
    virtual Bounds WorldBounds() const = 0;

protected:
    friend class Renderer3D;
    std::vector<std::pair<int, PropertyBlock>> blocks;

private:
    /// Calls the matching Renderer3D::Add.
    virtual void AddTo(Renderer3D& renderer) = 0;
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
    void AddTo(Renderer3D& renderer) override;
};

/// A flat picture standing in the world, in the object's x-y plane.
class SpriteRenderer : public Renderer {
public:
    std::shared_ptr<Sprite> sprite;
    Color color;
    int order = 0;
    Bounds WorldBounds() const override;

private:
    void AddTo(Renderer3D& renderer) override;
};

/// A value over a line's length or a particle's lifetime (0 to 1), linear between the keys.
struct Curve {
    struct Key {
        float at, value;
    };
    std::vector<Key> keys{{0, 1}};
    bool soft = false;  // eases in and out at every key instead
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
    float widthScale = 0.1f;  // units; the object's scale doesn't change it
    Color startColor, endColor;
    Bounds WorldBounds() const override;

private:
    void AddTo(Renderer3D& renderer) override;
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
    void AddTo(Renderer3D& renderer) override;
    struct Point {
        Vec3 place;
        double born;
    };
    std::vector<Point> points;
};

/// The first active camera is the main one.
class Camera : public Component {
public:
    Camera();
    ~Camera() override;
    static Camera* Main();

    bool orthographic = false;
    float halfHeight = 5, fieldOfView = 40;  // orthographic: half the visible height; perspective: vertical degrees
    float zoom = 1;                          // zoom factor on top of the framing above
    Vec2 zoomCentre{0};                      // centre of that zoom, in the coordinates of PlaceInPicture
    float nearPlane = 0.1f, farPlane = 200;
    Area viewport{0, 0, 1, 1};  // share of the screen
    // The part of the finished picture that fills the screen. Moving it shakes the picture without drawing it again;
    // touches and the interface ignore it.
    Area shown{0, 0, 1, 1};
    Color background{0.1f, 0.16f, 0.2f};
    struct Grading {  // applies to the 3D picture, not to the interface
        bool on = false;
        float contrast = 0, saturation = 0;  // −100..100
        Color filter;
    } grading;

    float Aspect() const;
    Mat4 View() const;  // turns the left-handed world into right-handed view space, which looks along −z
    Mat4 Projection() const;
    Vec2 PlaceInPicture(Vec3 world) const;  // -1 to 1 in both directions, without `zoom`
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
    Color sky{0.62f, 0.66f, 0.72f}, ground{0.36f, 0.36f, 0.28f};  // ambient light from above and below
    float shadowStrength = 0.75f;
    Bounds shadowArea{{0, 0, 0}, {16, 4, 12}};  // what the shadows must cover

private:
    std::shared_ptr<Drawables> listedIn;
};

}  // namespace Vorlane
