// Finds all references to SFZ files in a mic-position document (".qvmf").

#pragma once

#include "Backend/JSON/JSONNode.h"

#include <string>
#include <vector>

namespace Sampler
{

struct QvPatchReference
{
    /// The node with the "filename" field. It belongs to an articulation, to a zone of a preset, or to a legato
    /// feature. Refers to the document, so the document must outlive it.
    JSONNode node;
    bool isFeature = false;
    /// The ids of the preset, the articulation and the legato feature, in this order. Contains only the ids that apply
    /// to this node.
    std::vector<std::string> ids;
};

/// Returns the references in this order: first those of the instrument's own articulations, then those in the root's
/// "adaptiveLegato" node, and then all others, such as those in presets. Throws `InvalidJSONPathError` if an id or the
/// "articulations" array is missing.
std::vector<QvPatchReference> findPatchReferences(const JSONNode& root);

/// Returns the folder that contains the referenced file, relative to the document's folder.
std::string getPatchFolder(const JSONNode& root, const QvPatchReference& reference);

} // namespace Sampler
