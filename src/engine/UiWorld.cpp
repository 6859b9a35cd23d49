/*
 * Runs the interface's part of a frame: Layout() arranges it and takes a snapshot, then Draw()
 * rebuilds changed pictures and paints them.
 */
#include "engine/UiWorld.h"

#include "engine/WorldState.h"
#include "engine/ui/UiState.h"

namespace Vorlane {

UiWorld::UiWorld() : state(std::make_unique<State>()) {}
UiWorld::~UiWorld() = default;

UiWorld& UiWorld::Current() {
    return *World::Current().Internals().ui;
}

// Null without a world, and also while a world is being built or torn down: its scenes are made
// before the interface.
UiWorld::State* CurrentUi() {
    return World::Exists() && World::Current().Internals().ui ? &UiWorld::Current().Internals() : nullptr;
}

void UiTreeChanged() {
    if (UiWorld::State* ui = CurrentUi()) ui->treeChanged = true;
}

// An object without a Rect has no group that could forbid input.
bool UiWorld::State::GroupsAllow(const SceneObject& object) {
    const Rect* rect = RectOf(object);
    return !rect || rect->cached.interactable;
}

bool UiWorld::State::WasSeen(const Graphic& graphic) {
    const Rect* rect = RectOf(graphic.Object());
    return !graphic.mesh.vertices.empty() && rect && rect->cached.alpha > 0;
}

void UiWorld::Layout() {
    state->Arrange();
    state->TakeSnapshot();
}

void UiWorld::Draw() {
    if (state->treeChanged) state->Update();  // drawn without a layout: the lists may still hold destroyed objects
    for (CanvasPicture* picture : state->drawingOrder)
        if (picture->changed) state->Build(*picture);
    if (Gpu::Ready()) state->Paint();
}

}  // namespace Vorlane
