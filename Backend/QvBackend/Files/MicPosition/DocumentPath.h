// Where a microphone position's document lies.

#pragma once

#include <string>

namespace Sampler
{

/// What to load for a file on disk: "A.qvmeta/A.qvmf" for "A.qvmeta", and otherwise the file itself.
std::string getDocumentPath(const std::string& fileOnDisk);

/// The way back, as the path is written: nothing is read, and so a folder may pass for a ".qvmeta".
std::string getFileOnDisk(const std::string& documentPath);

/// Whether there is a file at the path. For a document inside a ".qvmeta", that one counts. A drive that doesn't answer
/// has none.
bool isOnDisk(const std::string& documentPath);

} // namespace Sampler
