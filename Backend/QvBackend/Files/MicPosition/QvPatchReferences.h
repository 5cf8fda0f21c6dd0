// Every place at which a ".qvmf" document names an SFZ file.

#pragma once

#include "Backend/JSON/JSONNode.h"

#include <string>
#include <vector>

namespace Sampler
{

struct QvPatchReference
{
    /// A view on the articulation, the preset's zone or the legato feature that holds the "filename".
    JSONNode node;
    bool isFeature = false;
    /// The ids of the preset and the articulation in which the node lies, where it lies in one, and then its own.
    std::vector<std::string> ids;
};

/// First the articulations and the features of the root's "adaptiveLegato", then what lies deeper. Throws
/// `InvalidJSONPathError` for a missing id, and for a document without "articulations".
std::vector<QvPatchReference> findPatchReferences(const JSONNode& root);

/// The folder in which the document has such files, seen from the document.
std::string getPatchFolder(const JSONNode& root, const QvPatchReference& reference);

} // namespace Sampler
