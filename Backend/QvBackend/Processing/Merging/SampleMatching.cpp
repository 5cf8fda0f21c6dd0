/*
 * Reading the patches and matching their samples are separate steps, so the matching works on
 * candidate lists alone. The samples of the first source in a list serve as references, and a
 * binary search finds the sample with the same prefix in each source of that list. The jobs stay
 * grouped by articulation until the queue flattens them and removes those with a repeated
 * destination name.
 */
#include "QvBackend/Processing/Merging/SampleMatching.h"

#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Processing/Merging/MergePaths.h"
#include "QvBackend/Processing/Merging/SampleCandidates.h"

#include <algorithm>

namespace Sampler::MicMerging
{
namespace
{

std::shared_ptr<QvSFZFile> loadPatch(const std::string& path)
{
    try
    {
        return QvBackendFileManager::getInstance().loadSFZFile(path);
    }
    catch (const std::exception&)
    {
        std::throw_with_nested(std::runtime_error("Unable to open source SFZ file!"));
    }
}

const SampleCandidate& findCounterpart(const SampleCandidate& wanted, const ArticulationMixSource& source)
{
    const auto& candidates = source.sampleCandidates;
    // The binary search needs candidates in ascending order of prefix. Without an equal prefix it
    // returns the next greater one, so the check below compares the prefix as well as the end.
    const auto found = std::ranges::lower_bound(candidates, wanted.prefix, {}, &SampleCandidate::prefix);
    if (found == candidates.end() || found->prefix != wanted.prefix)
        throw std::runtime_error("Unmatched source sample! This might be a content bug!\n" + source.filePath +
                                 " has no sample that matches " + wanted.samplePath);
    if (found->dynamicLayer != wanted.dynamicLayer)
        throw std::runtime_error("Mismatched dynamic layer!\n" + wanted.samplePath + '\n' + found->samplePath);
    return *found;
}

SampleMixJob makeJob(const SampleCandidate& reference, const std::vector<ArticulationMixSource>& sources,
                     const std::string& micName)
{
    SampleMixJob job{makeSampleFilename(reference.prefix, micName), reference.dynamicLayer};
    // The first source is searched too and finds its own prefix, so the job's sources have the
    // same order as the list.
    for (const auto& source : sources)
        job.sources.push_back({findCounterpart(reference, source).samplePath, source.mixInformation});
    return job;
}

} // namespace

ArticulationMixSourceMap collectArticulationMixSources(const ArticulationSourceMap& sources,
                                                       const Checkpoint& checkpoint)
{
    ArticulationMixSourceMap map;
    for (const auto& [key, list] : sources)
    {
        auto& mixSources = map[key];
        for (const auto& source : list)
        {
            if (checkpoint)
                checkpoint();
            mixSources.push_back({source, collectSampleCandidates(*loadPatch(source.filePath), source.filePath, key)});
        }
    }
    return map;
}

SampleMixMap matchSourceSamplesCreateMixMap(const ArticulationMixSourceMap& sources, const std::string& micName)
{
    SampleMixMap map;
    for (const auto& [key, list] : sources)
    {
        // An articulation without sources has no first source to take references from, and front()
        // needs at least one.
        if (list.empty())
            continue;
        auto& jobs = map[key];
        for (const auto& reference : list.front().sampleCandidates)
            jobs.push_back(makeJob(reference, list, micName));
    }
    return map;
}

SampleMixMap createSampleReferenceMap(const ArticulationSourceMap& sources, const std::string& micName,
                                      const Checkpoint& checkpoint)
{
    return matchSourceSamplesCreateMixMap(collectArticulationMixSources(sources, checkpoint), micName);
}

SampleMixQueue createSampleMixQueue(const SampleMixMap& mixMap)
{
    SampleMixQueue queue;
    for (const auto& [key, jobs] : mixMap)
        queue.insert(queue.end(), jobs.begin(), jobs.end());

    // The negated count puts the job with the most sources first among equal names, and the erase
    // below keeps that one. The count must be signed, or a job without sources would come before
    // the others. If the counts are equal, the stable sort prefers the articulation that comes
    // first in the map.
    std::ranges::stable_sort(queue, {},
                             [](const SampleMixJob& job)
                             { return std::pair(std::string_view(job.destinationName), -std::ssize(job.sources)); });
    queue.erase(std::ranges::unique(queue, {}, &SampleMixJob::destinationName).begin(), queue.end());
    return queue;
}

} // namespace Sampler::MicMerging
