// The cost of a user interface when nothing changes, and when one text changes.

#include <benchmark/benchmark.h>

#include "engine/UiWorld.h"
#include "engine/World.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

namespace {

constexpr int Pairs = 500;

/// Creates `Pairs` pictures with a text on each, in groups of ten.
Label& FillCanvas(Component& canvas) {
    Label* last = nullptr;
    Component* row = nullptr;
    for (int i = 0; i < Pairs; ++i) {
        if (i % 10 == 0) row = &Ui::Group(canvas, "Rangee", At(Anchor::TopLeft, {1900, 20}, {0, float(-2 * i)}));
        const Place place = At(Anchor::Left, {180, 18}, {float(i % 10) * 190, 0});
        Image& box = Ui::Box(*row, "Boite", {.place = place, .radius = 6});
        last = &Ui::Label(box, "Texte", {.text = "Joueur " + std::to_string(i), .size = 14, .color = Color::Black});
    }
    return *last;
}

void Frame() {
    UiWorld& ui = UiWorld::Current();
    ui.HandleInput();
    ui.Layout();
    ui.Draw();
}

}  // namespace

static void InterfaceAtRest(benchmark::State& state) {
    World world;
    FillCanvas(Ui::Root("HUD", 100));
    Frame();
    for (auto _ : state) Frame();
}
BENCHMARK(InterfaceAtRest)->Unit(benchmark::kMicrosecond);

static void InterfaceWithOneTextThatChanges(benchmark::State& state) {
    World world;
    FillCanvas(Ui::Root("Menu", 50));
    Label& label = FillCanvas(Ui::Root("HUD", 100));
    Frame();
    int i = 0;
    for (auto _ : state) {
        label.SetText("Score " + std::to_string(++i % 100));
        Frame();
    }
}
BENCHMARK(InterfaceWithOneTextThatChanges)->Unit(benchmark::kMicrosecond);

}  // namespace Vorlane
