#include "QvFrontend/Commander/QvCommanderServer.h"

#include "QvBackend/Library/testing/TestLibrary.h"
#include "QvBackend/testing/TestInstance.h"
#include "QvFrontend/Commander/testing/CommandClient.h"

#include <benchmark/benchmark.h>

namespace Sampler
{
namespace
{

/// Measures the time from sending the command until the client has received the whole list. The client polls its
/// socket, which adds a few milliseconds.
void listInstrumentsOverTcp(benchmark::State& state)
{
    const test::WithoutLibraryFiles emptyLibrary;
    test::TestInstance instance;
    const auto collection = test::named(instance.model.getLibraryModel().addSeries()->addCollection(), "Collection");
    for (int number = 0; number < state.range(); ++number)
        test::named(collection->addInstrument(), "Instrument number " + std::to_string(number));

    QvCommanderServer server(0);
    server.bind(nullptr, &instance.model);
    server.start();
    test::CommandClient client(server.getListeningPort().value());
    client.readPrompt();

    for (auto _ : state)
        if (std::ranges::count(client.ask("instrument ls"), '\n') != state.range())
            state.SkipWithError("lines are missing");
}

BENCHMARK(listInstrumentsOverTcp)->Arg(2000)->UseRealTime()->Unit(benchmark::kMillisecond);

} // namespace
} // namespace Sampler
