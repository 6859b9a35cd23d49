/*
 * Keeps a list of short-lived light particles and draws them as one mesh. Burst adds its particles
 * at once, while Drift only sets a rate from which OnFrame adds new ones. OnFrame then ages, moves
 * and removes them in real time and marks the graphic dirty, so that Fill builds the mesh again.
 * Under reduced motion neither call starts anything new, but particles already in the air live out
 * their time.
 */
#include "ui/Sparks.h"

#include <algorithm>
#include <cmath>

#include "engine/Time.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {

void Sparks::Burst(int count, Color tone, float speed) {
    if (UiExperiencePreferences::ReducedMotion()) return;
    for (int i = 0; i < count; ++i) {
        const float turn = random.Range(0.0f, 2 * Pi);
        // At the default speed of 2600 this gives 520 to 2600 units a second, so particles start
        // 26 to 130 units from the centre.
        const Vec2 velocity = Vec2(std::cos(turn), std::sin(turn)) * random.Range(0.2f, 1.0f) * speed;
        particles.push_back({.at = 0.05f * velocity,  // start a little outside the centre, visible at once
                             .velocity = velocity,
                             .color = Lerp(tone, Color::White, random.Range(0.0f, 0.6f)),
                             .size = random.Range(9.0f, 26.0f),
                             .life = random.Range(0.8f, 1.6f),
                             .weight = 420});
    }
}

void Sparks::Drift(float amount, Color tone) {
    drift = UiExperiencePreferences::ReducedMotion() ? 0 : amount;
    drifting = tone;
}

void Sparks::AddDrifting() {
    const Vec2 room = GetRect().Size();
    particles.push_back({.at = Vec2(random.Range(-0.5f, 0.5f), random.Range(-0.5f, 0.4f)) * room,
                         .velocity = {0, random.Range(30.0f, 110.0f)},
                         .color = Lerp(drifting, Color::White, random.Range(0.2f, 0.7f)),
                         .size = random.Range(6.0f, 14.0f),
                         .life = random.Range(1.2f, 2.4f)});
}

void Sparks::OnFrame() {
    const float step = Time::RealDelta();
    // The fraction stays in `due`, so the rate doesn't depend on the frame rate: with drift 1 and
    // a step of 1/60 s it grows by 0.5, one particle every second frame.
    for (due += drift * 30 * step; due >= 1; --due) AddDrifting();
    // Tested before the dead are erased, so the frame that loses the last particle still gets to
    // SetDirty and clears the picture.
    if (particles.empty()) return;
    for (Particle& particle : particles) {
        particle.age += step;
        // Drifting particles have no weight and keep their speed. The max stops a step above 0.22
        // s from reversing the motion.
        if (particle.weight > 0) particle.velocity *= std::max(0.0f, 1 - 4.5f * step);
        particle.velocity.y -= particle.weight * step;
        particle.at += particle.velocity * step;
    }
    std::erase_if(particles, [](const Particle& particle) { return particle.age >= particle.life; });
    SetDirty();
}

/// Each particle is a bright core in a soft halo.
void Sparks::Fill(UiMesh& mesh) {
    constexpr int corners = 8;
    const Vec2 middle = GetRect().Local().Centre();
    for (const Particle& particle : particles) {
        // Full brightness is reached after a twelfth of the life; halfway through, alpha is 0.75.
        const float way = particle.age / particle.life, alpha = std::min(1.0f, 12 * way) * (1 - way * way);
        for (const auto [reach, strength] : {std::pair{3.2f, 0.4f}, {0.8f, 1.0f}}) {
            const uint16_t heart =
                mesh.Vertex(middle + particle.at, Color32(particle.color.WithAlpha(alpha * strength)));
            for (int i = 0; i < corners; ++i) {
                const float turn = 2 * Pi * float(i) / corners;
                mesh.Vertex(middle + particle.at + reach * particle.size * Vec2(std::cos(turn), std::sin(turn)),
                            Color32(particle.color.WithAlpha(0)));
            }
            for (int i = 0; i < corners; ++i)
                mesh.Triangle(heart, uint16_t(heart + 1 + i), uint16_t(heart + 1 + (i + 1) % corners));
        }
    }
}

}  // namespace Vorlane
