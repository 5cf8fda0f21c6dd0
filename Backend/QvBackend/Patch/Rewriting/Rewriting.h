// Turns the sections of an SFZ text into what a patch's values ask for. docs/patch-rewriting.md tells the rules.

#pragma once

#include "QvBackend/Patch/QvPatchValues.h"

#include <exception>
#include <functional>
#include <map>

struct velmo_sfz_patch;

namespace Sampler::Rewriting
{

/// The path of a legato feature's file by its zone type; empty when there is none.
using FeatureFiles = std::function<std::string(int zoneTypeId)>;

/// Runs all passes on a patch that doesn't play yet. Returns a fingerprint of the parts of samples that the
/// result needs in memory; it compares only among the redeploys of one deployment.
std::uint64_t rewriteSections(velmo_sfz_patch& patch, const QvPatchValues& values, const FeatureFiles& featureFiles);

/// Reads the feature files that aren't in use too, so that no redeploy has to. Returns the errors of those that fail,
/// by their paths.
std::map<std::string, std::exception_ptr> keepFeatureFiles(velmo_sfz_patch& patch, const QvPatchValues& values,
                                                           const FeatureFiles& featureFiles);

} // namespace Sampler::Rewriting
