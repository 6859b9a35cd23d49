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

/// One particle to emit by hand. Fields left empty are picked from the system's ranges.
struct Particle {
    Vec3 position{0}, velocity{0};
    std::optional<Vec3> size, rotation;  // degrees
    std::optional<Color> color;
    std::optional<float> lifetime;
};

/// Emits and animates many small pictures or meshes.
class ParticleSystem : public Renderer {
public:
    enum class Shape { Point, Circle, Torus };

    std::shared_ptr<Mesh> mesh;  // null: a flat picture that faces the camera
    int maxParticles = 100;      // at this count, new particles are dropped
    bool worldSpace = true, realTime = false, playOnStart = false, looping = true;
    float duration = 1;
    float rate = 0;  // particles per second; may change every frame
    Range lifetime{1}, speed{0}, size{0.1f}, rotation{0};
    Color colorFrom, colorTo;  // each particle gets a random colour between the two
    float spin = 0;            // degrees a second at most, about every axis of a mesh
    float drag = 0;            // speed lost per second, as a share of the current speed
    float gravity = 0;         // 1 is 9.81 units/s²
    Shape shape = Shape::Point;
    float radius = 1, tube = 0;
    Quat shapeRotation = NoTurn;
    Range velocityX, velocityY, velocityZ;  // constant, on top of `speed`; in the system's own space
    Curve sizeOverLife{1.0f};
    Curve alphaOverLife{1.0f};

    void Play();
    void Stop();  // existing particles live on
    void Clear();
    bool Playing() const { return playing; }
    int Count() const { return int(particles.size()); }
    /// `particle.position` is in the system's own space (the world's when worldSpace).
    void Emit(const Particle& particle);
    void Emit(int count);
    Bounds WorldBounds() const override;

private:
    friend class Renderer3D;
    void OnStarted() override;
    void OnLateFrame() override;
    void AddTo(Renderer3D& renderer) override;
    struct LiveParticle {
        Vec3 position, velocity, drift, size, rotation, turning;
        Color color;
        float age, lifetime;
    };
    std::vector<LiveParticle> particles;
    float due = 0;  // particles to emit, with the fraction of the next one
    float playedSeconds = 0;
    bool playing = false;
};

}  // namespace Vorlane
