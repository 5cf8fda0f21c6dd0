// Finds and checks the mic-position file that a package has brought. Whoever does so may be left behind with a silent
// drive, and so has no models.

#pragma once

#include <memory>
#include <stdexcept>
#include <string>

namespace Sampler
{

class QvMicPositionFile;

struct PackageIdentity
{
    std::string instrumentId;
    std::string micPositionId;
    /// "CLOSE of Violin".
    std::string name;
};

/// The valid file in the folder's only ".qvmeta". Throws if it doesn't name the package's ids.
std::shared_ptr<QvMicPositionFile> loadPackageMetadata(const PackageIdentity& package, const std::string& folder);

class UnplayablePackage : public std::runtime_error
{
    using std::runtime_error::runtime_error;
};

/// Throws `UnplayablePackage` unless that file can be imported, and plays with the samples in the other folder: every
/// SFZ text that it names is there, and the ".qvarc" of its name opens with its key. Single samples may be missing.
void requirePlayable(const PackageIdentity& package, const std::string& folder, const std::string& samplesFolder);

/// The report that any failed import gives.
void reportFailedImport(const std::string& detail);

} // namespace Sampler
