// Each microphone position is described by a document, which is either a file itself (".qvmf") or a part of an archive
// (".qvmeta"). These functions convert between the path of the document and the path of the file on disk.

#pragma once

#include <string>

namespace Sampler
{

/// Returns the path of the document in this file. In an archive "A.qvmeta", the document is "A.qvmeta/A.qvmf". Any
/// other file is a document itself, so its own path is returned.
std::string getDocumentPath(const std::string& fileOnDisk);

/// Does the opposite of getDocumentPath(). Only looks at the text of the path, so a folder whose name ends with
/// ".qvmeta" is mistaken for an archive.
std::string getFileOnDisk(const std::string& documentPath);

/// Returns true if the document's file on disk exists. Doesn't look into archives. Returns false if the drive doesn't
/// respond.
bool isOnDisk(const std::string& documentPath);

} // namespace Sampler
