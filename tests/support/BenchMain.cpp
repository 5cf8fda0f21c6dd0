#include "OwnHome.h"

#include <benchmark/benchmark.h>

int main(int argc, char** argv)
{
    test::useOwnHome();
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
}
