/*
 * Runs the two passes over the queue of samples: one finds the highest peak level, the other
 * mixes, encodes and stores each sample with a given scale. Each pass is written once and receives
 * a Runner, which decides whether jobs run in the pool or one after another. A task works in two
 * stages: the call itself does the slow computation, and the function it returns puts the result
 * into the state shared by the pass. These returned functions take no lock, so a runner must never
 * run two of them at once.
 */
#include "QvBackend/Processing/Merging/MixPasses.h"

#include "QvBackend/Processing/Merging/DestinationSampleArchive.h"
#include "QvBackend/Processing/Merging/QvMicMergeProcessing.h"
#include "QvBackend/Processing/Merging/ServicePool.h"

#include <algorithm>

namespace Sampler::MicMerging
{
namespace
{

using MicMergeProcessing::DecodingTables;

/// Runs `task` for each job. Returns false if `progress` has stopped the merge.
using Runner = bool (*)(std::size_t jobCount, const ServicePool::Task&, const ProgressCallback&);

bool runInParallel(std::size_t jobCount, const ServicePool::Task& task, const ProgressCallback& progress)
{
    return ServicePool::run(jobCount, task, progress);
}

// Reports progress after each job, so 4 jobs give 0.25, 0.5, 0.75 and 1. If the callback returns
// true after the last job, the pass still counts as stopped. Without jobs, the result is true and
// the callback is not called.
bool runInOrder(std::size_t jobCount, const ServicePool::Task& task, const ProgressCallback& progress)
{
    // Tasks expect a flag, but here the callback is asked only between jobs, so a started job is
    // not interrupted.
    const std::atomic<bool> neverCancelled{false};
    for (std::size_t job = 0; job < jobCount; ++job)
    {
        // The first call computes, the second one stores the result.
        task(job, neverCancelled)();
        if (progress && progress(static_cast<double>(job + 1) / static_cast<double>(jobCount)))
            return false;
    }
    return true;
}

struct EncodedSample
{
    std::string bytes;
    MixedSample measures;
};

/// Returns an empty result if the merge was cancelled.
EncodedSample mixAndEncodeSample(const DecodingTables& tables, const SampleMixJob& job, float scale,
                                 const std::atomic<bool>& cancelled)
{
    auto mix = MicMergeProcessing::createMixedSample(tables, job, scale, cancelled);
    if (cancelled)
        return {};
    auto bytes = encodeSample(mix);
    if (cancelled)
        return {};

    // Read the count before the next line moves the values away. Encoding also needs them, so it
    // has to come earlier.
    const auto sampleCount = mix.values.size();
    const float meanSquare = MicMergeProcessing::calculateWeightedSquareSum(std::move(mix.values));
    return {std::move(bytes), {job.destinationName, sampleCount, meanSquare}};
}

// Returns 0 for an empty queue as well as for a stopped pass, so the result alone does not tell
// them apart.
float runPeakPass(Runner run, ExtendedEngine* engine, const SampleMixQueue& queue, const ProgressCallback& progress)
{
    const DecodingTables tables(engine);
    float overall = 0.0f;
    const auto task = [&](std::size_t job, const std::atomic<bool>& cancelled)
    {
        // Belongs outside the returned function, which should only do the short update of the
        // shared maximum. The peak is captured by value because this local variable is gone by
        // then.
        const float peak = MicMergeProcessing::calculatePeakLevel(tables, queue[job], cancelled);
        return [&overall, peak] { overall = std::max(overall, peak); };
    };
    return run(queue.size(), task, progress) ? overall : 0.0f;
}

MixResult runMixPass(Runner run, ExtendedEngine* engine, const SampleMixQueue& queue,
                     const std::filesystem::path& archivePath, float scale, const ProgressCallback& progress)
{
    const DecodingTables tables(engine);
    DestinationSampleArchive archive(archivePath);
    std::vector<MixedSample> stored;
    const auto task = [&](std::size_t job, const std::atomic<bool>& cancelled)
    {
        // The capture is evaluated when the function is created, so mixing happens in the
        // computing stage and only storing is left for the body. After a cancellation the sample
        // is empty, and the runner must not call the function, as it would store a file without a
        // name.
        return [&archive, &stored, sample = mixAndEncodeSample(tables, queue[job], scale, cancelled)]
        {
            archive.saveFile(sample.measures.destinationName, sample.bytes);
            stored.push_back(sample.measures);
        };
    };
    if (!run(queue.size(), task, progress))
        return {};

    // Jobs in the pool may be stored in varying order. Sorting makes the list independent of that,
    // provided that the names differ.
    std::ranges::sort(stored, {}, &MixedSample::destinationName);
    return {archive.finish(), std::move(stored)};
}

} // namespace

float calculatePeakLevel_parallel(ExtendedEngine* engine, const SampleMixQueue& queue, const ProgressCallback& progress)
{
    return runPeakPass(runInParallel, engine, queue, progress);
}

MixResult mixFilesToDestinationArchive_parallel(ExtendedEngine* engine, const SampleMixQueue& queue,
                                                const std::filesystem::path& archivePath, float scale,
                                                const ProgressCallback& progress)
{
    return runMixPass(runInParallel, engine, queue, archivePath, scale, progress);
}

// Works on the calling thread, where the progress callback is called too.
float calculatePeakLevel(ExtendedEngine* engine, const SampleMixQueue& queue, const ProgressCallback& progress)
{
    return runPeakPass(runInOrder, engine, queue, progress);
}

MixResult mixFilesToDestinationArchive(ExtendedEngine* engine, const SampleMixQueue& queue,
                                       const std::filesystem::path& archivePath, float scale,
                                       const ProgressCallback& progress)
{
    return runMixPass(runInOrder, engine, queue, archivePath, scale, progress);
}

} // namespace Sampler::MicMerging
