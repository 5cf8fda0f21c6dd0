// An instrument without content has no active preset. What the document said of its children is here.

#pragma once

#include "Backend/JSON/JSONNode.h"
#include "QvBackend/Files/QvSamplerJSONPath.h"

namespace Sampler
{

class QvInstrumentModel;
struct MissingContent;

/// Where one kind of child lies in an instrument's node.
struct ChildKeys
{
    const char *array, *id, *enabled, *active;
};

inline constexpr ChildKeys articulationKeys{
    QvSamplerJSONPath::INSTRUMENT_NODE__ARTICULATIONS_ARRAY, QvSamplerJSONPath::ARTICULATION_NODE__ID_FIELD,
    QvSamplerJSONPath::ARTICULATION_NODE__ENABLED_FIELD, QvSamplerJSONPath::ARTICULATION_NODE__ACTIVE_FIELD};
inline constexpr ChildKeys presetKeys{
    QvSamplerJSONPath::INSTRUMENT_NODE__POLY_MAP_PRESETS_ARRAY, QvSamplerJSONPath::POLY_MAP_PRESET_NODE__ID_FIELD,
    QvSamplerJSONPath::POLY_MAP_PRESET_NODE__ENABLED_FIELD, QvSamplerJSONPath::POLY_MAP_PRESET_NODE__ACTIVE_FIELD};

/// Hands out the "active" of one kind of child: the n-th child of an id gets that of the n-th stored one.
class StoredFlags
{
public:
    /// The record has an element.
    StoredFlags(const MissingContent& missing, const QvInstrumentModel& instrument, const ChildKeys& childKeys);

    /// A child that wasn't stored is as active as it is.
    bool takeFor(const std::string& childId, bool isActive);

private:
    const ChildKeys keys;
    std::vector<JSONNode> unused;
};

} // namespace Sampler
