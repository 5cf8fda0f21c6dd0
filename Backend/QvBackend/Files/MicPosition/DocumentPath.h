// Where a microphone position's document lies.

#pragma once

#include <string>

namespace Sampler
{

/// What to load for a file on disk: "A.qvmeta/A.qvmf" for "A.qvmeta", and otherwise the file itself.
std::string getDocumentPath(const std::string& fileOnDisk);

} // namespace Sampler
