#include "QvBackend/Patch/QvPatchContainer.h"
#include "QvFrontend/ArticulationOptions/Envelope/QvArticulationEnvelopeOptionsView.h"
#include "testing/BackgroundNotes.h"
#include "testing/EditorRig.h"

#include <benchmark/benchmark.h>

#include <filesystem>

namespace Sampler
{
namespace
{

using Clock = std::chrono::steady_clock;
using Milliseconds = std::chrono::duration<double, std::milli>;

/// An instrument with five microphone positions. The SFZ files of the articulation "leg" and its legato variant contain
/// 2,000 regions each.
struct LargeInstrument : test::EditorRig
{
    LargeInstrument()
    {
        for (const auto* id : {"a", "b", "c"})
            tone.micPositions.push_back({.id = id, .title = id, .sortIndex = 3});
        const auto definition = write();
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder / "1"))
            if (entry.path().filename() == "leg.qv")
                enlarge(entry.path(), entry.path().parent_path().filename() == "Features");
        model.loadInstrument(definition);
        select(3);
    }

    static void enlarge(const std::string& path, bool isTransition)
    {
        std::string text;
        for (int index = 0; index < 2000; ++index)
        {
            const int layer = index / 25 % 4, step = index / 100 + 1;
            text += "<region> sample=../Samples/sine67.wav key=" + std::to_string(48 + index % 25) +
                    " lovel=" + std::to_string(32 * layer) + " hivel=" + std::to_string(32 * layer + 31) +
                    (isTransition ? " last_note_interval=" : " seq_length=20 seq_position=") + std::to_string(step) +
                    "\n";
        }
        test::writeFile(path, text);
    }

    /// Selects the articulation with this index. Index 2 is the legato variant of the articulation "leg".
    void select(std::size_t index) { model.instruments.at(0)->articulations.at(index)->select(); }
};

/// Measures how long the player takes to handle one mouse event while the user drags a handle of the envelope and notes
/// are playing. A drag causes up to a hundred mouse events per second.
void dragEvent(benchmark::State& state)
{
    LargeInstrument rig;
    rig.select(2);
    auto& page = test::findIn<QvArticulationEnvelopeOptionsView>(rig.getEditor());
    auto lastRedeploy = Clock::now(), lastEvent = lastRedeploy;
    std::list<Subscription> subscriptions;
    for (const auto& patch : rig.model.getPatches().snapshot())
        subscriptions.emplace_back(patch->redeployed, [&](const auto&) { lastRedeploy = Clock::now(); });

    const test::BackgroundNotes notes(rig.model);
    for (double time = 5; auto _ : state)
    {
        lastEvent = Clock::now();
        page.setAttack(++time, true);
        state.SetIterationTime(std::chrono::duration<double>(Clock::now() - lastEvent).count());
        rig.runFor(std::chrono::milliseconds(10));
    }
    rig.runFor(std::chrono::seconds(1));
    state.counters["msUntilAllAreRebuilt"] = Milliseconds(lastRedeploy - lastEvent).count();
}
BENCHMARK(dragEvent)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(500);

void selectArticulation(benchmark::State& state)
{
    LargeInstrument rig;
    for (std::size_t index = 0; auto _ : state)
        rig.select(++index % 4);
}
BENCHMARK(selectArticulation)->Unit(benchmark::kMillisecond)->Iterations(1000);

} // namespace
} // namespace Sampler
