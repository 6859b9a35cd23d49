#pragma once

namespace Vorlane {

class Scene;

/// Lessons for new players, at home and in their first matches, and "tutorial": all of them once more.
void RegisterGuide();
/// At home, once its own things stand.
void AddHomeGuide(Scene& home);

}  // namespace Vorlane
