#include "QvFrontend/Keyboard/QvMidiKeyboardController.h"

#include "Frontend/MasterController.h"
#include "QvFrontend/Keyboard/QvKeyboardComponent.h"
#include "QvFrontend/Keyboard/QvMidiKeyboardComponent.h"
#include "testing/EditorRig.h"

#include <benchmark/benchmark.h>

namespace Sampler
{
namespace
{

/// A keyboard that shows an instrument with `articulationCount` articulations and three microphone positions.
struct KeyboardRig : test::EditorRig
{
    explicit KeyboardRig(int articulationCount) : EditorRig({.open = false})
    {
        tone.presets.clear();
        tone.articulations.resize(articulationCount, tone.articulations.front());
        for (int index = 0; auto& articulation : tone.articulations)
            articulation.id = std::to_string(index++);
        tone.micPositions.push_back({.id = "far", .title = "FAR", .sortIndex = 3});
        load();
        panel.setSize(1190, 117);
        controller.bind(panel, model);
        controller.bindBackend(getInstrument());
    }

    QvInstrumentModel& getInstrument() { return *model.instruments.at(0); }

    MasterController master;
    QvMidiKeyboardComponent panel;
    QvMidiKeyboardController controller{master, undoManager};
};

void paintAllKeys(benchmark::State& state)
{
    KeyboardRig rig(5);
    juce::Image image(juce::Image::RGB, 1190, 117, false);
    for (auto _ : state)
    {
        juce::Graphics g(image);
        rig.panel.keys->paint(g);
    }
}
BENCHMARK(paintAllKeys)->Unit(benchmark::kMillisecond)->Iterations(200);

void bindTwoHundredChildren(benchmark::State& state)
{
    KeyboardRig rig(200);
    for (auto _ : state)
    {
        rig.controller.unbindBackend();
        rig.controller.bindBackend(rig.getInstrument());
    }
}
BENCHMARK(bindTwoHundredChildren)->Unit(benchmark::kMillisecond)->Iterations(100);

void dragFortyActiveArticulations(benchmark::State& state)
{
    KeyboardRig rig(40);
    rig.getInstrument().switchMode.set(QvArticulationSwitchMode::POLY);
    for (const auto& articulation : rig.getInstrument().articulations.snapshot())
        articulation->active.set(true);
    for (int notes = 1; auto _ : state)
        rig.controller.keyrangeDrag(notes = -notes);
}
BENCHMARK(dragFortyActiveArticulations)->Unit(benchmark::kMillisecond)->Iterations(20);

} // namespace
} // namespace Sampler
