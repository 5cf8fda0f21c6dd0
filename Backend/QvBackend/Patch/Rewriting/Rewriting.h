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
/// in memory. If the settings change and this function returns a different hash, other parts have to be loaded. Don't
/// compare the hashes of different patches, because the hashes contain memory addresses.
std::uint64_t rewriteSections(velmo_sfz_patch& patch, const QvPatchValues& values, const FeatureFiles& featureFiles);

/// Reads all files with legato transitions, even those that aren't used at the moment. So if the settings change later,
/// no file has to be read. Returns the paths of the files that couldn't be read, and the exceptions.
std::map<std::string, std::exception_ptr> keepFeatureFiles(velmo_sfz_patch& patch, const QvPatchValues& values,
                                                           const FeatureFiles& featureFiles);

} // namespace Sampler::Rewriting
