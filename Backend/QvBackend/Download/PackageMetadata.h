// Finds and checks the mic-position file that a package has brought.

#pragma once

#include <memory>
#include <string>

namespace Sampler
{

class QvContentPackage;
class QvMicPositionFile;

/// The valid file in the folder's only ".qvmeta", if it names the package's ids. Otherwise null, and a report.
std::shared_ptr<QvMicPositionFile> loadPackageMetadata(const QvContentPackage& package, const std::string& folder);

/// The report that any failed import gives.
void reportFailedImport(const std::string& detail);

} // namespace Sampler
