// Applies the user's settings to the opcodes of an SFZ patch. docs/patch-rewriting.md explains the rules.

#pragma once

#include "QvBackend/Patch/QvPatchValues.h"

#include <exception>
#include <functional>
#include <map>

struct velmo_sfz_patch;

namespace Sampler::Rewriting
{

/// Returns the path of the SFZ file with this type of legato transition, or an empty text if there is none.
using FeatureFiles = std::function<std::string(int zoneTypeId)>;

/// Applies all settings to a patch that isn't playing yet. Returns a hash of the parts of samples that the patch needs
/// in memory. The hash contains memory addresses, so only compare it with those of other redeploys of the same patch.
std::uint64_t rewriteSections(velmo_sfz_patch& patch, const QvPatchValues& values, const FeatureFiles& featureFiles);

/// Reads all files with legato transitions, even those that aren't used at the moment. After that, redeploys don't have
/// to read any file. Returns the paths of the files that couldn't be read, and the exceptions.
std::map<std::string, std::exception_ptr> keepFeatureFiles(velmo_sfz_patch& patch, const QvPatchValues& values,
                                                           const FeatureFiles& featureFiles);

} // namespace Sampler::Rewriting
