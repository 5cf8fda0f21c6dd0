// The rules for the content of mic-position files. They are checked in this order, and errors are reported in the same
// order.

#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"

#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"
#include "QvBackend/QvColorPalette.h"

#include <boost/property_tree/exceptions.hpp>

namespace Sampler
{
namespace
{

using namespace JSONSchema;
using namespace QvMicPositionJSONPath;

// Describes the structure of a mic-position document as constant tables and checks a loaded
// document against them. A `node` or `array` rule names the table for its content, so inner tables
// must be defined before the tables that use them, and `rootRules` comes last. `validate()` starts
// there. The `custom` rules call functions for checks that a table can't express, such as the
// range of the colour index. The mandatory fields of an optional node are required only if that
// node exists.
constexpr JSONRule voiceStealingRules[] = {
    text(VOICE_STEALING_NODE__SOFT_VOICE_LIMIT_FIELD, MANDATORY),
    text(VOICE_STEALING_NODE__SOFT_VOICE_FADE_OUT_TIME_FIELD, MANDATORY),
};

// A mandatory text must not be empty, so a variation with the title "" fails. An entry that has
// only a title passes, because the start value is optional.
constexpr JSONRule variationRules[] = {
    text(VARIATION_NODE__TITLE_FIELD, MANDATORY),
    integer(VARIATION_NODE__FROM_VALUE_FIELD),
};

constexpr JSONRule tempoSettingsRules[] = {
    boolean(TEMPO_SETTINGS_NODE__CAN_SYNC_TO_HOST_FIELD), boolean(TEMPO_SETTINGS_NODE__SYNC_TO_HOST_FIELD),
    boolean(TEMPO_SETTINGS_NODE__CAN_LOCK_TO_BEAT_FIELD), boolean(TEMPO_SETTINGS_NODE__LOCK_TO_BEAT_FIELD),
    boolean(TEMPO_SETTINGS_NODE__CAN_AUTO_TEMPO_FIELD),   boolean(TEMPO_SETTINGS_NODE__AUTO_TEMPO_FIELD),
};

// An articulation must have this node, but none of the fields is mandatory, so `"mainOptions": {}`
// passes.
constexpr JSONRule mainOptionsRules[] = {
    boolean(MAIN_OPTIONS_NODE__PURGE_FIELD),
    boolean(MAIN_OPTIONS_NODE__CAN_USE_RELEASES_FIELD),
    boolean(MAIN_OPTIONS_NODE__RELEASES_FIELD),
    boolean(MAIN_OPTIONS_NODE__DEFINED_RELEASES_FIELD),
    boolean(MAIN_OPTIONS_NODE__XFADE_FIELD),
    boolean(MAIN_OPTIONS_NODE__DEFINED_XFADE_FIELD),
    boolean(MAIN_OPTIONS_NODE__CAN_AUTO_SUSTAIN_FIELD),
    boolean(MAIN_OPTIONS_NODE__AUTO_SUSTAIN_ENABLED_FIELD),
    number(MAIN_OPTIONS_NODE__RELEASE_VOLUME_FIELD),
    number(MAIN_OPTIONS_NODE__DEFINED_RELEASE_VOLUME_FIELD),
};

constexpr JSONRule roundRobinRules[] = {boolean(ROUND_ROBIN_NODE__ENABLED_FIELD)};

// The path in an error includes the index of the array element. A wrong flag in the first round
// robin is reported as 'articulations[0].roundRobinOptions.roundRobins[0].enabled'.
constexpr JSONRule roundRobinOptionsRules[] = {
    boolean(ROUND_ROBIN_OPTIONS_NODE__NEIGHBOR_RR_FIELD),
    boolean(ROUND_ROBIN_OPTIONS_NODE__RANDOM_RR_FIELD),
    boolean(ROUND_ROBIN_OPTIONS_NODE__CAN_USE_SYLLABLE_RR_FIELD),
    boolean(ROUND_ROBIN_OPTIONS_NODE__SYLLABLE_RR_FIELD),
    boolean(ROUND_ROBIN_OPTIONS_NODE__NEW_NOTE_RESETS_FIELD),
    number(ROUND_ROBIN_OPTIONS_NODE__RESET_AFTER_MS_FIELD),
    array(ROUND_ROBIN_OPTIONS_NODE__ROUND_ROBINS_ARRAY, roundRobinRules),
};

constexpr JSONRule dynamicLayerRules[] = {
    text(DYNAMIC_LAYER_NODE__TITLE_FIELD, MANDATORY),
    number(DYNAMIC_LAYER_NODE__LOUDNESS_FIELD),
    boolean(DYNAMIC_LAYER_NODE__ENABLED_FIELD),
};

// `MANDATORY` demands the array itself, not an element in it, so `"dynamicLayers": []` passes. If
// there are elements, each one needs a title.
constexpr JSONRule dynamicsOptionsRules[] = {
    boolean(DYNAMICS_OPTIONS_NODE__NIENTE_FIELD),
    boolean(DYNAMICS_OPTIONS_NODE__SOFT_LOW_LAYER_FIELD),
    boolean(DYNAMICS_OPTIONS_NODE__CON_SORDINO_FIELD),
    boolean(DYNAMICS_OPTIONS_NODE__CUT_OFF_FILTER_FIELD),
    number(DYNAMICS_OPTIONS_NODE__FILTER_RANGE_FIELD),
    number(DYNAMICS_OPTIONS_NODE__VOLUME_RANGE_FIELD),
    array(DYNAMICS_OPTIONS_NODE__DYNAMIC_LAYERS_ARRAY, dynamicLayerRules, MANDATORY),
};

constexpr JSONRule envelopeOptionsRules[] = {
    number(ENVELOPE_OPTIONS_NODE__ADHSR_FILTER_ATTACK_FIELD),
    number(ENVELOPE_OPTIONS_NODE__ADHSR_FILTER_ATTACK_SLOPE_FIELD),
    number(ENVELOPE_OPTIONS_NODE__ADHSR_FILTER_RELEASE_FIELD),
    number(ENVELOPE_OPTIONS_NODE__ADHSR_FILTER_RELEASE_SLOPE_FIELD),
};

// The loudness is mandatory here, but optional in `dynamicLayerRules` and
// `adaptiveLegatoLayerRules`, so one shared table can't replace the three.
constexpr JSONRule featureLayerRules[] = {
    number(LEGATO_ZONE_TYPE_FEATURE_DYNAMIC_LAYERS_NODE__LOUDNESS_FIELD, MANDATORY)};

// `getArticulationZoneTypeFeatureDefinitionFilename` searches for the id and returns the filename.
// Both are mandatory, so a feature that passes these rules has what the search needs.
constexpr JSONRule zoneTypeFeatureRules[] = {
    integer(LEGATO_ZONE_TYPE_FEATURE_NODE__ID_FIELD, MANDATORY),
    text(LEGATO_ZONE_TYPE_FEATURE_NODE__TITLE_FIELD, MANDATORY),
    text(LEGATO_ZONE_TYPE_FEATURE_NODE__FILENAME_FIELD, MANDATORY),
    number(LEGATO_ZONE_TYPE_FEATURE_NODE__HOLD_FIELD, MANDATORY),
    number(LEGATO_ZONE_TYPE_FEATURE_NODE__DECAY_FIELD, MANDATORY),
    number(LEGATO_ZONE_TYPE_FEATURE_NODE__DECAY_SLOPE_FIELD, MANDATORY),
    array(LEGATO_ZONE_TYPE_FEATURE_NODE__DYNAMIC_LAYERS_ARRAY, featureLayerRules),
};

// This start value may have a fraction, whereas the start value of a variation must be an integer.
constexpr JSONRule speedZoneRules[] = {number(LEGATO_SPEED_ZONE_NODE__FROM_VALUE_FIELD, MANDATORY)};

constexpr JSONRule velocityZoneRules[] = {number(LEGATO_VELOCITY_ZONE_NODE__FROM_VALUE_FIELD, MANDATORY)};

// These rules check only the type of each value. They don't compare the numbers with the speed
// zones, velocity zones or features of the same node, so code that uses a zone can't conclude from
// a valid document that its targets exist.
constexpr JSONRule legatoZoneRules[] = {
    integer(LEGATO_ZONE_NODE__SPEED_ZONE_FIELD, MANDATORY),
    integer(LEGATO_ZONE_NODE__VELOCITY_ZONE_FIELD, MANDATORY),
    integer(LEGATO_ZONE_NODE__ZONE_TYPE_ID_FIELD, MANDATORY),
    boolean(LEGATO_ZONE_NODE__LOCKED_FIELD),
};

constexpr JSONRule legatoOptionsRules[] = {
    boolean(LEGATO_OPTIONS_NODE__CAN_USE_ADAPTIVE_LEGATO_FIELD),
    boolean(LEGATO_OPTIONS_NODE__LEGATO_FIELD),
    number(LEGATO_OPTIONS_NODE__LEGATO_VOLUME_FIELD),
    number(LEGATO_OPTIONS_NODE__LEGATO_RELEASE_VOLUME_FIELD),
    number(LEGATO_OPTIONS_NODE__LEGATO_RELEASE_VOLUME_RANGE_FIELD),
    number(LEGATO_OPTIONS_NODE__LEGATO_SECOND_LONG_NOTE_STARTOFFSET_FIELD),
    array(LEGATO_OPTIONS_NODE__LEGATO_ZONE_TYPE_FEATURES_ARRAY, zoneTypeFeatureRules),
    array(LEGATO_OPTIONS_NODE__LEGATO_SPEED_ZONES_ARRAY, speedZoneRules),
    array(LEGATO_OPTIONS_NODE__LEGATO_VELOCITY_ZONES_ARRAY, velocityZoneRules),
    array(LEGATO_OPTIONS_NODE__LEGATO_ZONES_ARRAY, legatoZoneRules),
};

// Nothing here requires unique ids. Two articulations may share one, as "sus" does in the test
// document, and the lookups by id then take the first articulation that has the wanted file.
constexpr JSONRule articulationRules[] = {
    text(ARTICULATION_NODE__ID_FIELD, MANDATORY),
    text(ARTICULATION_NODE__TITLE_FIELD, MANDATORY),
    boolean(ARTICULATION_NODE__ACTIVE_FIELD),
    number(ARTICULATION_NODE__VOLUME_FIELD),
    integer(ARTICULATION_NODE__KEY_RANGE_LOW_FIELD),
    integer(ARTICULATION_NODE__DEFINED_KEY_RANGE_LOW_FIELD),
    integer(ARTICULATION_NODE__KEY_RANGE_HIGH_FIELD),
    boolean(ARTICULATION_NODE__TEMPO_SYNC_FIELD),
    integer(ARTICULATION_NODE__DEFINED_KEY_RANGE_HIGH_FIELD),
    boolean(ARTICULATION_NODE__KEY_RANGE_LOCKED_FIELD),
    node(ARTICULATION_NODE__VOICE_STEALING_NODE, voiceStealingRules),
    integer(ARTICULATION_NODE__VARIATION_CC_FIELD),
    integer(ARTICULATION_NODE__DEFINED_VARIATION_CC_FIELD),
    integer(ARTICULATION_NODE__VARIATION_CC_VALUE_FIELD),
    array(ARTICULATION_NODE__VARIATIONS_ARRAY, variationRules),
    node(ARTICULATION_NODE__TEMPO_SETTINGS_NODE, tempoSettingsRules),
    node(ARTICULATION_NODE__MAIN_OPTIONS_NODE, mainOptionsRules, MANDATORY),
    node(ARTICULATION_NODE__ROUND_ROBIN_OPTIONS_NODE, roundRobinOptionsRules),
    node(ARTICULAITON_NODE__DYNAMICS_OPTIONS_NODE, dynamicsOptionsRules, MANDATORY),
    node(ARTICULATION_NODE__ENVELOPE_OPTIONS_NODE, envelopeOptionsRules),
    node(ARTICULATION_NODE__LEGATO_OPTIONS_NODE, legatoOptionsRules),
};

constexpr JSONRule adaptiveLegatoLayerRules[] = {number(ADAPTIVE_LEGATO_DYNAMIC_LAYER_NODE__LOUDNESS_FIELD)};

// If the node exists, all four times are needed. A document that lacks only the last one gets a
// single error, for 'adaptiveLegato.offsetHiTime'. The array of layers may be absent.
constexpr JSONRule adaptiveLegatoRules[] = {
    number(ADAPTIVE_LEGATO_NODE__AMPLITUDE_LO_TIME_FIELD, MANDATORY),
    number(ADPATIVE_LEGATO_NODE__AMPLITUDE_HI_TIME_FIELD, MANDATORY),
    number(ADAPTIVE_LEGATO_NODE__OFFSET_LO_TIME_FIELD, MANDATORY),
    number(ADAPTIVE_LEGATO_NODE__OFFSET_HI_TIME_FIELD, MANDATORY),
    array(ADAPTIVE_LEGATO_NODE__DYNAMIC_LAYERS_ARRAY, adaptiveLegatoLayerRules),
};

// Only the two ids are mandatory. Each path passes through all levels, for example
// 'offlineFallback.instrument.collection.series.seriesId', so one flat table covers the nested
// nodes.
constexpr JSONRule offlineFallbackRules[] = {
    integer(ROOT_NODE__INSTRUMENT_SORT_INDEX_FIELD),
    text(ROOT_NODE__INSTRUMENT_TITLE_FIELD),
    text(ROOT_NODE__INSTRUMENT_FOLDER_FIELD),
    text(ROOT_NODE__INSTRUMENT_GENRE_FIELD),
    text(ROOT_NODE__INSTRUMENT_KEYWORDS_FIELD),
    text(ROOT_NODE__COLLECTION_ID_FIELD, MANDATORY),
    text(ROOT_NODE__COLLECTION_TITLE_FIELD),
    text(ROOT_NODE__COLLECTION_SUBTITLE_FIELD),
    text(ROOT_NODE__COLLECTION_SMALL_THUMBNAIL_FILENAME_FIELD),
    text(ROOT_NODE__COLLECTION_BIG_THUMBNAIL_FILENAME_FIELD),
    text(ROOT_NODE__COLLECTION_GENRE_FIELD),
    text(ROOT_NODE__COLLECTION_KEYWORDS_FIELD),
    text(ROOT_NODE__COLLECTION_DEVELOPER_FIELD),
    text(ROOT_NODE__COLLECTION_STUDIO_FIELD),
    text(ROOT_NODE__COLLECTION_CITY_FIELD),
    text(ROOT_NODE__SERIES_ID_FIELD, MANDATORY),
    text(ROOT_NODE__SERIES_TITLE_FIELD),
    text(ROOT_NODE__SERIES_GENRE_FIELD),
};

/// Checks the fields in the "offlineFallback" node. A `node` rule can't do this, because it needs paths that begin at
/// the node. The paths in `offlineFallbackRules` begin at the root of the document.
bool checkOfflineFallback(JSONData& document, const JSONNode& root)
{
    // The test for the node must come first. Without it, a document that has no fallback data
    // would be reported for lacking the mandatory collection and series ids.
    return !root.hasNode(ROOT_NODE__OFFLIINE_FALLBACK_NODE) || document.validateSchema(root, offlineFallbackRules);
}

// A missing version is accepted, but an unknown one such as "2.0" is an error. The second
// parameter is unused. It is there because `custom` rules pass both the document and the root
// node.
bool checkFormatVersion(JSONData& document, const JSONNode&)
{
    return document.validateFileFormatVersion(ROOT_NODE__FILE_FORMAT_VERSION_FIELD, false);
}

// The `catch` covers only values that can't be converted to `int`, not a missing field, so call
// this only after the field itself has been checked.
bool isInPalette(const JSONNode& root)
{
    try
    {
        const int index = root.getValue<int>(ROOT_NODE__INSTRUMENT_COLOR_FIELD);
        // `std::ssize` returns a signed number, so the comparison doesn't mix signed and unsigned
        // values. The tests expect 79 to be the last valid index, and 80 and -1 to be refused.
        return index >= 0 && index < std::ssize(QvColorPalette::colours);
    }
    catch (const boost::property_tree::ptree_bad_data&)
    {
        // The value has passed the check for integers, but it can't be converted. Examples are "", "-" and numbers with
        // more than 32 bits.
        return false;
    }
}

bool checkColour(JSONData& document, const JSONNode& root)
{
    // A value such as "x" is reported by this call. Returning here prevents a second message about
    // the palette for the same field.
    if (!document.validateIntegerField(root, ROOT_NODE__INSTRUMENT_COLOR_FIELD, true))
        return false;
    if (isInPalette(root))
        return true;

    // A custom check must log its own error and also return false. The tests expect a document to
    // be invalid exactly when its list of errors isn't empty.
    document.logValidationError("Field '" + root.getAbsolutePath(ROOT_NODE__INSTRUMENT_COLOR_FIELD) +
                                "' holds a color index that is not within the defined color palette.");
    return false;
}

// Moving a row changes the order of the messages in the report. The samples key is optional here,
// although `QvBackendFileManager::loadInstrumentDefinition` throws `InvalidJSONPathError` for a
// document without it. A position can therefore be valid on its own and still be refused as part
// of an instrument.
constexpr JSONRule rootRules[] = {
    custom(checkFormatVersion),
    version(ROOT_NODE__REQUIRED_SAMPLER_VERSION_FIELD, MANDATORY),
    text(ROOT_NODE__ORIGIN_FIELD),
    text(ROOT_NODE__LOCATION_FIELD),
    text(ROOT_NODE__PATCHES_LOCATION_FIELD),
    text(ROOT_NODE__FEATURES_LOCATION_FIELD),
    text(ROOT_NODE__IMAGES_LOCATION_FIELD),
    text(ROOT_NODE__SAMPLES_LOCATION_FIELD),
    text(ROOT_NODE__MIC_POSITION_ID_FIELD, MANDATORY),
    text(ROOT_NODE__MIC_POSITION_TITLE_FIELD, MANDATORY),
    integer(ROOT_NODE__MIC_POSITION_SORT_INDEX_FIELD),
    boolean(ROOT_NODE__MIC_POSITION_ENABLED_FIELD),
    number(ROOT_NODE__MIC_POSITION_VOLUME_FIELD),
    number(ROOT_NODE__MIC_POSITION_BALANCE_FIELD),
    text(ROOT_NODE__SAMPLES_KEY_FIELD),
    node(ROOT_NODE__ADAPTIVE_LEGATO_NODE, adaptiveLegatoRules),
    text(ROOT_NODE__INSTRUMENT_ID_FIELD, MANDATORY),
    version(ROOT_NODE__INSTRUMENT_VERSION_FIELD, MANDATORY),
    custom(checkColour),
    integer(ROOT_NODE__INSTRUMENT_KEY_RANGE_LOW_FIELD, MANDATORY),
    integer(ROOT_NODE__INSTRUMENT_KEY_RANGE_HIGH_FIELD, MANDATORY),
    text(ROOT_NODE__INSTRUMENT_PERFORMANCE_TYPE_FIELD),
    text(ROOT_NODE__INSTRUMENT_SWITCH_TYPE_FIELD),
    boolean(ROOT_NODE__INSTRUMENT_CAN_USE_TEMPO_SETTINGS_FIELD),
    custom(checkOfflineFallback),
    array(ROOT_NODE__ARTICULATIONS_ARRAY, articulationRules, MANDATORY),
};

} // namespace

bool QvMicPositionFile::validate()
{
    // A table takes effect only if `rootRules` leads to it: directly, through another table, or
    // through `checkOfflineFallback`. The check goes on after an error, so one call collects the
    // errors of the whole document.
    return validateSchema(*this, rootRules);
}

} // namespace Sampler
