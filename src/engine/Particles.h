#pragma once
#include <optional>

#include "engine/Renderers.h"

namespace Vorlane {

struct Range {
    float from = 0, to = 0;
    Range() = default;
    Range(float constant) : from(constant), to(constant) {}
    Range(float from, float to) : from(from), to(to) {}
    float Pick() const;
};

/// One particle asked for by hand. Fields left out are drawn from the system's ranges.
struct Particle {
    Vec3 position{0}, velocity{0};
    std::optional<Vec3> size, rotation;            // degrees
    std::optional<Color> color;
    std::optional<float> lifetime;
};

/// A small swarm of pictures or meshes.
class ParticleSystem : public Renderer {
public:
    enum class Shape { Point, Circle, Torus };

    std::shared_ptr<Mesh> mesh;                    // null: a flat picture that faces the camera
    int most = 100;                                // over it, new ones are dropped
    bool worldSpace = true, realTime = false, playOnStart = false, looping = true;
    float duration = 1;
    float rate = 0;                                // a second; may change every frame
    Range lifetime{1}, speed{0}, size{0.1f}, rotation{0};
    Color colorFrom, colorTo;                      // each particle is born somewhere between the two
    float spin = 0;                                // degrees a second at most, about every axis of a mesh
    float drag = 0;                                // share of the speed lost in a second's first instant
    float gravity = 0;                             // share of 9.81
    Shape shape = Shape::Point;
    float radius = 1, tube = 0;
    Quat shapeRotation = NoTurn;
    Range velocityX, velocityY, velocityZ;         // added over the whole life, along the world's axes
    Curve sizeOverLife{1.0f};
    Curve alphaOverLife{1.0f};

    void Play();
    void Stop();                                   // the living go on
    void Clear();
    bool Playing() const { return playing; }
    int Count() const { return int(living.size()); }
    /// `particle.position` is in the system's own space (the world's when worldSpace).
    void Emit(const Particle& particle);
    void Emit(int count);
    Bounds WorldBounds() const override;

private:
    friend class Renderer3D;
    void OnStarted() override;
    void OnLateFrame() override;
    void DrawInto(Renderer3D& picture) override;
    struct Living {
        Vec3 position, velocity, drift, size, rotation, turning;
        Color color;
        float age, lifetime;
    };
    std::vector<Living> living;
    float owed = 0, played = 0;
    bool playing = false;
};

}  // namespace Vorlane
