// Finds and checks the mic-position file of a downloaded package. These functions run on separate threads. If a drive
// stops responding, such a thread may outlive the library's models, so the functions must not use them.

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
    /// A name for messages, such as "CLOSE of Violin".
    std::string name;
};

/// Loads the mic-position file from the only ".qvmeta" file in the folder. Throws if the file is missing or not valid,
/// or if it belongs to another position.
std::shared_ptr<QvMicPositionFile> loadPackageMetadata(const PackageIdentity& package, const std::string& folder);

class UnplayablePackage : public std::runtime_error
{
    using std::runtime_error::runtime_error;
};

/// Throws `UnplayablePackage` if the mic-position file in `folder` can't be imported or played with the samples in
/// `samplesFolder`. All SFZ texts must exist, and the file must contain the key for the archive with the samples.
/// Doesn't check whether each sample exists.
void requirePlayable(const PackageIdentity& package, const std::string& folder, const std::string& samplesFolder);

/// Shows an error message that a package can't be imported. `detail` is the reason.
void reportFailedImport(const std::string& detail);

} // namespace Sampler
