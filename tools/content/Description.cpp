#include "Description.h"

#include "Backend/JSON/JSONData.h"
#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"
#include "QvBackend/Files/MicPosition/QvPatchReferences.h"

#include <stdexcept>

namespace content
{
namespace
{

using Sampler::JSONNode;
using namespace Sampler::QvMicPositionJSONPath;

constexpr auto transitionId = "1";

std::string getFileName(const Articulation& articulation)
{
    return articulation.id + ".qv";
}

/// Leaves out empty texts, because the player refuses them even if the key is optional.
void write(JSONNode& node, const Values& values)
{
    for (const auto& [path, text] : values)
        if (!text.empty())
            node.setValue(path, text);
}

JSONNode addItem(JSONNode& parent, const char* array, const Values& values = {})
{
    auto item = *parent.addArrayNode(array)->addArrayItemNode();
    write(item, values);
    return item;
}

void writeLegato(JSONNode& node, const Articulation& articulation)
{
    write(node,
          {{LEGATO_OPTIONS_NODE__CAN_USE_ADAPTIVE_LEGATO_FIELD, "true"}, {LEGATO_OPTIONS_NODE__LEGATO_FIELD, "true"}});
    auto feature = addItem(node, LEGATO_OPTIONS_NODE__LEGATO_ZONE_TYPE_FEATURES_ARRAY,
                           {{LEGATO_ZONE_TYPE_FEATURE_NODE__ID_FIELD, transitionId},
                            {LEGATO_ZONE_TYPE_FEATURE_NODE__TITLE_FIELD, "Slurred"},
                            {LEGATO_ZONE_TYPE_FEATURE_NODE__FILENAME_FIELD, getFileName(articulation)},
                            {LEGATO_ZONE_TYPE_FEATURE_NODE__HOLD_FIELD, "160"},
                            {LEGATO_ZONE_TYPE_FEATURE_NODE__DECAY_FIELD, "700"},
                            {LEGATO_ZONE_TYPE_FEATURE_NODE__DECAY_SLOPE_FIELD, "0.5"}});
    for (std::size_t layer = 0; layer < articulation.dynamicLayers.size(); ++layer)
        addItem(feature, LEGATO_ZONE_TYPE_FEATURE_NODE__DYNAMIC_LAYERS_ARRAY,
                {{LEGATO_ZONE_TYPE_FEATURE_DYNAMIC_LAYERS_NODE__LOUDNESS_FIELD, "0"}});

    addItem(node, LEGATO_OPTIONS_NODE__LEGATO_SPEED_ZONES_ARRAY, {{LEGATO_SPEED_ZONE_NODE__FROM_VALUE_FIELD, "0"}});
    addItem(node, LEGATO_OPTIONS_NODE__LEGATO_VELOCITY_ZONES_ARRAY,
            {{LEGATO_VELOCITY_ZONE_NODE__FROM_VALUE_FIELD, "0"}});
    addItem(node, LEGATO_OPTIONS_NODE__LEGATO_ZONES_ARRAY,
            {{LEGATO_ZONE_NODE__SPEED_ZONE_FIELD, "1"},
             {LEGATO_ZONE_NODE__VELOCITY_ZONE_FIELD, "1"},
             {LEGATO_ZONE_NODE__ZONE_TYPE_ID_FIELD, transitionId}});
}

void addArticulation(JSONNode& parent, const char* array, const Articulation& articulation)
{
    auto node = addItem(parent, array,
                        {{ARTICULATION_NODE__ID_FIELD, articulation.id},
                         {ARTICULATION_NODE__TITLE_FIELD, articulation.title},
                         {ARTICULATION_NODE__FILENAME_FIELD, getFileName(articulation)}});
    node.addNode(ARTICULATION_NODE__MAIN_OPTIONS_NODE);

    const auto dynamics = node.addNode(ARTICULAITON_NODE__DYNAMICS_OPTIONS_NODE);
    dynamics->addArrayNode(DYNAMICS_OPTIONS_NODE__DYNAMIC_LAYERS_ARRAY);
    for (const auto& title : articulation.dynamicLayers)
        addItem(*dynamics, DYNAMICS_OPTIONS_NODE__DYNAMIC_LAYERS_ARRAY, {{DYNAMIC_LAYER_NODE__TITLE_FIELD, title}});

    for (int count = 0; count < articulation.roundRobins; ++count)
        addItem(*node.addNode(ARTICULATION_NODE__ROUND_ROBIN_OPTIONS_NODE),
                ROUND_ROBIN_OPTIONS_NODE__ROUND_ROBINS_ARRAY, {{ROUND_ROBIN_NODE__ENABLED_FIELD, "true"}});
    if (articulation.hasLegatoVariant)
        writeLegato(*node.addNode(ARTICULATION_NODE__LEGATO_OPTIONS_NODE), articulation);
    for (const auto& [path, items] : articulation.lists)
        for (const auto& item : items)
            addItem(node, path.c_str(), item);
    write(node, articulation.values);
}

void addPreset(JSONNode& root, const PolyMapPreset& preset)
{
    auto node = addItem(root, ROOT_NODE__POLYMAPPRESETS_ARRAY,
                        {{POLYMAPPRESET_NODE__ID_FIELD, preset.id},
                         {POLYMAPPRESET_NODE__TITLE_FIELD, preset.title},
                         {POLYMAPPRESET_NODE__INSERTAFTERARTICIDX_FIELD, std::to_string(preset.insertAfterArticIdx)}});
    for (const auto& member : preset.members)
        addArticulation(node, POLYMAPPRESET_NODE__POLYMAPZONESETTINGS_ARRAY, member);
    write(node, preset.values);
}

} // namespace

std::string getPatchPath(const Articulation& articulation)
{
    return "Patches/" + getFileName(articulation);
}

std::string getTransitionsPath(const Articulation& articulation)
{
    return "Features/" + getFileName(articulation);
}

std::string nameAfterPosition(const std::string& path, const MicPosition& position)
{
    return std::string(path).insert(path.rfind('.'), " - " + position.title);
}

std::string makeMicPositionText(const Instrument& instrument, const MicPosition& position)
{
    Sampler::JSONData root;
    write(root,
          {{ROOT_NODE__FILE_FORMAT_VERSION_FIELD, Sampler::JSONData::FILE_FORMAT_VERSION},
           {ROOT_NODE__REQUIRED_SAMPLER_VERSION_FIELD, "1.0.0"},
           {ROOT_NODE__MIC_POSITION_ID_FIELD, position.id},
           {ROOT_NODE__MIC_POSITION_TITLE_FIELD, position.title},
           {ROOT_NODE__MIC_POSITION_SORT_INDEX_FIELD, std::to_string(position.sortIndex)},
           // This field is required, even if the samples aren't encrypted.
           {ROOT_NODE__SAMPLES_KEY_FIELD, "none"},
           {ROOT_NODE__INSTRUMENT_ID_FIELD, instrument.id},
           {ROOT_NODE__INSTRUMENT_VERSION_FIELD, "1.0"},
           {ROOT_NODE__INSTRUMENT_COLOR_FIELD, std::to_string(instrument.color)},
           {ROOT_NODE__INSTRUMENT_KEY_RANGE_LOW_FIELD, std::to_string(instrument.keyRangeLow)},
           {ROOT_NODE__INSTRUMENT_KEY_RANGE_HIGH_FIELD, std::to_string(instrument.keyRangeHigh)},
           {ROOT_NODE__INSTRUMENT_PERFORMANCE_TYPE_FIELD, instrument.performanceScript.empty() ? "default" : "custom"},
           {ROOT_NODE__INSTRUMENT_PERFORMANCE_SCRIPT_FIELD, instrument.performanceScript},
           {ROOT_NODE__INSTRUMENT_TITLE_FIELD, instrument.title},
           {ROOT_NODE__COLLECTION_ID_FIELD, instrument.collectionId},
           {ROOT_NODE__COLLECTION_TITLE_FIELD, instrument.collectionTitle},
           {ROOT_NODE__SERIES_ID_FIELD, instrument.seriesId},
           {ROOT_NODE__SERIES_TITLE_FIELD, instrument.seriesTitle}});

    root.addArrayNode(ROOT_NODE__ARTICULATIONS_ARRAY);
    for (const auto& articulation : instrument.articulations)
        if (!position.lacks.contains(articulation.id))
            addArticulation(root, ROOT_NODE__ARTICULATIONS_ARRAY, articulation);
    for (const auto& preset : instrument.presets)
        if (!position.lacks.contains(preset.id))
            addPreset(root, preset);
    write(root, instrument.values);
    write(root, position.values);

    auto text = root.getData();
    if (text.empty())
        throw std::invalid_argument("The description of " + instrument.id +
                                    " uses the same JSON path for a value and an object.");
    return text;
}

std::string makePackedMicPositionText(const Instrument& instrument, const MicPosition& position,
                                      const std::string& samplesKey)
{
    Sampler::JSONData root(makeMicPositionText(instrument, position));
    root.setValue(ROOT_NODE__SAMPLES_KEY_FIELD, samplesKey);
    for (auto& reference : Sampler::findPatchReferences(root))
        reference.node.setValue(
            ARTICULATION_NODE__FILENAME_FIELD,
            nameAfterPosition(reference.node.getValue<std::string>(ARTICULATION_NODE__FILENAME_FIELD), position));
    return root.getData();
}

} // namespace content
