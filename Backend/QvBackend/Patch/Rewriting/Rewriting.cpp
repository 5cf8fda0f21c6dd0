#include "QvBackend/Patch/Rewriting/Rewriting.h"

#include "EngineError.h"
#include "QvBackend/Patch/Rewriting/Passes.h"

#include <boost/container_hash/hash.hpp>
#include <boost/log/trivial.hpp>

namespace Sampler::Rewriting
{
namespace
{

/// The number of opcodes that are usually added to a region: those for an envelope, and for a dynamic layer that
/// follows the modulation wheel. Memory for them is allocated in advance.
constexpr std::uint8_t usualAddedOpcodes = 9;

/// Returns a hash of everything that decides which parts of the samples are preloaded: the sample, its start, and the
/// highest pitch, because high notes read the sample faster.
std::uint64_t fingerprintOfSamples(const Regions& regions)
{
    std::size_t fingerprint = 0;
    for (const Region& region : regions)
    {
        const double highestShift = region.get(velmo_sfz_op_hikey, 127) - region.get(velmo_sfz_op_pitch_keycenter, 60);
        boost::hash_combine(fingerprint, static_cast<const void*>(region.getSamplePath()));
        boost::hash_combine(fingerprint, static_cast<std::int64_t>(region.get(velmo_sfz_op_offset)));
        boost::hash_combine(fingerprint, static_cast<int>(highestShift));
    }
    return fingerprint;
}

} // namespace

std::uint64_t rewriteSections(velmo_sfz_patch& patch, const QvPatchValues& values, const FeatureFiles& featureFiles)
{
    throwEngineErrorOnFailure(velmo_sfz_patch_make_room_for_opcodes(&patch, usualAddedOpcodes),
                              "Error when preparing a patch for rewriting.");
    Regions regions = findRegions(patch);
    detectLayers(regions, values);
    addLegato(regions, values, patch, featureFiles);
    for (const auto pass : {fitKeyRange, transpose, placeLayers, limitToLegatoVelocities, setReleases,
                            chooseAlternativeRelease, removeDisabledRoundRobins, borrowNeighborRoundRobins, setEnvelope,
                            softenLowestLayer, addCutOffFilter, applyTempoOptions, removeExcludedKeys})
        pass(regions, values);
    return fingerprintOfSamples(regions);
}

std::map<std::string, std::exception_ptr> keepFeatureFiles(velmo_sfz_patch& patch, const QvPatchValues& values,
                                                           const FeatureFiles& featureFiles)
{
    std::map<std::string, std::exception_ptr> failures;
    for (const auto& feature : values.legatoZoneTypeFeatures.snapshot())
    {
        const std::string path = featureFiles(feature->id.get());
        if (path.empty())
            continue;
        try
        {
            std::ranges::for_each(importRegions(patch, path), &Region::drop);
        }
        catch (const EngineError& error)
        {
            BOOST_LOG_TRIVIAL(error) << error.what();
            failures[path] = std::current_exception();
        }
    }
    return failures;
}

} // namespace Sampler::Rewriting
