#include "OwnHome.h"

#include <benchmark/benchmark.h>

#include <vector>

namespace
{

/// Prints the counters without units, because their names contain the units. By default, the library adds "s" or "/s"
/// to counters that it has calculated from the measured time. For example, it would print "ns_per_frame=2.5s".
class PlainReporter : public benchmark::BenchmarkReporter
{
public:
    bool ReportContext(const Context& context) override { return reporter.ReportContext(context); }

    void ReportRuns(const std::vector<Run>& runs) override
    {
        auto plainRuns = runs;
        for (auto& run : plainRuns)
            for (auto& [name, counter] : run.counters)
                counter.flags = benchmark::Counter::kDefaults;
        reporter.ReportRuns(plainRuns);
    }

    void Finalize() override { reporter.Finalize(); }

private:
    BenchmarkReporter& reporter = *benchmark::CreateDefaultDisplayReporter();
};

} // namespace

int main(int argc, char** argv)
{
    test::useOwnHome();
    benchmark::Initialize(&argc, argv);
    PlainReporter reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
    benchmark::Shutdown();
}
