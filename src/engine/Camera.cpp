/*
 * Computes how a camera maps the world to the screen and back. Projection() * View() leads to clip
 * space, WorldToScreen() goes on from there to pixels inside the viewport, and ScreenRay()
 * reverses the way. Zoom enters Projection() as a scale and a shift, so code that inverts the
 * projection must take off the same shift. Cameras list themselves in the Drawables that are
 * current when they are made, where Main() looks for an active one.
 */
#include <algorithm>
#include <cmath>

#include "engine/Input.h"
#include "engine/Renderers.h"

namespace Vorlane {

Camera::Camera() : listedIn(Drawables::Current()) {
    if (listedIn) listedIn->cameras.push_back(this);
}

Camera::~Camera() {
    if (listedIn) std::erase(listedIn->cameras, this);
}

Camera* Camera::Main() {
    const auto drawables = Drawables::Current();
    if (!drawables) return nullptr;
    const auto& cameras = drawables->cameras;
    const auto found = std::find_if(cameras.begin(), cameras.end(), [](Camera* c) { return c->ActiveAndEnabled(); });
    return found == cameras.end() ? nullptr : *found;
}

float Camera::Aspect() const {
    const Vec2 size = Screen::Size() * viewport.Size();
    return size.x > 0 && size.y > 0 ? size.x / size.y : 1;
}

Mat4 Camera::View() const {
    const glm::mat3 turn = glm::transpose(glm::mat3_cast(Object().Rotation()));  // ignores the object's scale
    Mat4 view(turn);
    view[3] = Vec4(turn * -Object().Position(), 1);
    // Turns z round: a point 5 in front of an unturned camera gets z = -5, as Projection()
    // expects.
    return Mat4(Vec4(1, 0, 0, 0), Vec4(0, 1, 0, 0), Vec4(0, 0, -1, 0), Vec4(0, 0, 0, 1)) * view;
}

Mat4 Camera::Projection() const {
    const float n = nearPlane, f = std::max(farPlane, nearPlane + 0.001f);
    // Keeps zoomCentre in place: with zoom 2 and centre 0.5, the shift is -0.5, and 0.5 * 2 - 0.5
    // is 0.5 again.
    const Vec2 shift = (1 - zoom) * zoomCentre;
    Mat4 p(0);
    if (orthographic) {
        const float h = std::max(halfHeight / zoom, 1e-4f);
        p[0][0] = 1 / (h * Aspect());
        p[1][1] = 1 / h;
        p[2][2] = -2 / (f - n);
        p[3][0] = shift.x;
        p[3][1] = shift.y;
        p[3][2] = -(f + n) / (f - n);
        p[3][3] = 1;
        return p;
    }
    const float focalLength = zoom / std::tan(std::clamp(fieldOfView, 1.0f, 179.0f) * DegToRad / 2);
    p[0][0] = focalLength / Aspect();
    p[1][1] = focalLength;
    // Negative because the later division by w = -z turns the sign back.
    p[2][0] = -shift.x;
    p[2][1] = -shift.y;
    p[2][2] = -(f + n) / (f - n);
    p[2][3] = -1;
    p[3][2] = -2 * f * n / (f - n);
    return p;
}

Vec2 Camera::PlaceInPicture(Vec3 world) const {
    const Vec4 clip = Projection() * View() * Vec4(world, 1);
    const Vec2 shown = Vec2(clip.x, clip.y) / (std::abs(clip.w) > 1e-6f ? clip.w : 1e-6f);
    // Takes shift and zoom off again: the place as it would be at zoom 1, from -1 to 1 inside the
    // picture.
    return (shown - (1 - zoom) * zoomCentre) / zoom;
}

Vec3 Camera::WorldToScreen(Vec3 world) const {
    const Vec4 seen = View() * Vec4(world, 1), clip = Projection() * seen;
    const float w = std::abs(clip.w) > 1e-6f ? clip.w : 1e-6f;
    const Vec2 share = Vec2(clip.x, clip.y) / w * 0.5f + 0.5f;
    return {(Vec2(viewport.x, viewport.y) + share * viewport.Size()) * Screen::Size(), -seen.z};
}

Camera::Ray Camera::ScreenRay(Vec2 pixel) const {
    const Vec2 share = (pixel / Screen::Size() - Vec2(viewport.x, viewport.y)) / viewport.Size();
    const Vec2 at = share * 2.0f - 1.0f - (1 - zoom) * zoomCentre;
    const Quat turn = Object().Rotation();
    const Mat4 p = Projection();
    const Vec3 aside(at.x / p[0][0], at.y / p[1][1], 0);
    if (orthographic) return {Object().Position() + turn * (aside + Forward * nearPlane), turn * Forward};
    const Vec3 direction = Normalize(turn * (aside + Forward));
    // The direction before normalising has depth 1, so all rays start on the near plane and not on
    // a sphere.
    return {Object().Position() + turn * (aside + Forward) * nearPlane, direction};
}

}  // namespace Vorlane
