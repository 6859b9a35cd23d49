#pragma once
#include <memory>

namespace Vorlane {

/// The interface of one world: what the frame loop calls. Screens use the components in engine/ui/.
class UiWorld {
public:
    UiWorld();
    ~UiWorld();

    static UiWorld& Current();
    void HandleInput();  // after the input snapshot, before the frame hooks: clicks, drags, text
    void Layout();       // what changed since the last frame
    void Draw();         // into the current framebuffer, over the 3D picture
    /// Drivers compile a shader at its first use, which takes longer than a frame. Each step draws one common kind
    /// invisibly; call them while nobody is waiting. False after the last step.
    static bool PrepareDrawing(int step);

    struct State;
    State& Internals() { return *state; }

private:
    std::unique_ptr<State> state;
};

}  // namespace Vorlane
