// Tells an instrument's children where their SFZ files lie at one microphone position. Message thread.

#pragma once

#include <span>
#include <string>
#include <vector>

namespace Sampler
{

class JSONNode;
class QvArticulationModel;
class QvInstrumentModel;
class QvMicPositionFile;
class QvPolyMapPresetModel;

/// Stands behind the id of an articulation's legato variant. An id that holds it anywhere is a variant's.
inline constexpr auto legatoVariantMarker = "L__E__G";

// The first of the nodes that defines the id, or null. A legato variant is defined by its articulation's node.
const JSONNode* findArticulationDefinition(std::span<const JSONNode> nodes, const std::string& id);
const JSONNode* findPresetDefinition(std::span<const JSONNode> nodes, const std::string& id);

/// Of articulations, legato variants and presets, in the order in which a whole instrument is loaded.
std::vector<std::string> listDefinedIds(std::span<const JSONNode> articulationNodes,
                                        std::span<const JSONNode> presetNodes);

/// A short-lived view of an instrument and a file. A definition without a file name throws `InvalidJSONPathError`.
class DefinitionFiles
{
public:
    DefinitionFiles(QvInstrumentModel& target, std::string positionId, const QvMicPositionFile& positionFile);

    /// Enters the patch and the legato features that the node names.
    void define(QvArticulationModel& articulation, const JSONNode& node) const;
    /// Each member by the zone with its id, or else by the articulation with it.
    void defineMembers(const QvPolyMapPresetModel& preset, const JSONNode& presetNode) const;
    /// For children that didn't come from this file. One that it doesn't define gets no entry, and is silent there.
    void defineAll() const;

private:
    std::string makePath(const std::string& folder, const std::string& name) const;

    QvInstrumentModel& instrument;
    const std::string micPositionId;
    const QvMicPositionFile& file;
    const std::string patchesLocation, featuresLocation;
};

/// Gives the children that the file defines their alternative releases, which no instance document holds.
void applyAlternativeReleases(const QvMicPositionFile& file, const QvInstrumentModel& instrument);

} // namespace Sampler
