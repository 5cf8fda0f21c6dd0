// The JSON keys in mic-position files (".qvmf"). The name of each constant consists of the node and the field.

#pragma once

namespace Sampler::QvMicPositionJSONPath
{

// `auto` deduces `const char*` here, so these constants can be passed directly to parameters such
// as `key` in `appendId`. Comparing one with another string by `==` would compare addresses, not
// text. The text is part of the file format: if a key is changed, the value in existing files is
// no longer found under it.
inline constexpr auto ROOT_NODE__FILE_FORMAT_VERSION_FIELD = "fileFormatVersion";
inline constexpr auto ROOT_NODE__REQUIRED_SAMPLER_VERSION_FIELD = "requiredSamplerVersion";
inline constexpr auto ROOT_NODE__ORIGIN_FIELD = "origin";
inline constexpr auto ROOT_NODE__LOCATION_FIELD = "location";
// Optional. `getPatchFolder` uses the folder "Patches" if the field is missing. It applies to the
// SFZ files of articulations and of preset zones, and the result is relative to the document's
// folder.
inline constexpr auto ROOT_NODE__PATCHES_LOCATION_FIELD = "patchesLocation";
// Optional, with "Features" as the fallback in `getPatchFolder`. It applies only to the SFZ files
// of legato features, so a feature and its articulation can be in different folders.
inline constexpr auto ROOT_NODE__FEATURES_LOCATION_FIELD = "featuresLocation";
inline constexpr auto ROOT_NODE__IMAGES_LOCATION_FIELD = "imagesLocation";
inline constexpr auto ROOT_NODE__SAMPLES_LOCATION_FIELD = "samplesLocation";
inline constexpr auto ROOT_NODE__MIC_POSITION_ID_FIELD = "micPositionId";
inline constexpr auto ROOT_NODE__MIC_POSITION_TITLE_FIELD = "micPositionTitle";
inline constexpr auto ROOT_NODE__MIC_POSITION_SORT_INDEX_FIELD = "micPositionSortIndex";
inline constexpr auto ROOT_NODE__MIC_POSITION_ENABLED_FIELD = "micPositionEnabled";
inline constexpr auto ROOT_NODE__MIC_POSITION_VOLUME_FIELD = "micPositionVolume";
inline constexpr auto ROOT_NODE__MIC_POSITION_BALANCE_FIELD = "micPositionBalance";
// Required when an instrument is loaded: `loadInstrumentDefinition` throws `InvalidJSONPathError`
// if a file doesn't have it.
inline constexpr auto ROOT_NODE__SAMPLES_KEY_FIELD = "samplesKey";
// An optional node. If it exists, `findPatchReferences` reads its legato features directly after
// the instrument's own articulations. These features have no articulation above them, so their
// list of ids contains just the feature's own id.
inline constexpr auto ROOT_NODE__ADAPTIVE_LEGATO_NODE = "adaptiveLegato";
// From here on, some keys are dotted paths. The prefix of the constant names the node where the
// path starts, not the one that directly holds the value. So this key must be looked up in the
// root; in the "instrument" node itself, only the last part would match.
inline constexpr auto ROOT_NODE__INSTRUMENT_ID_FIELD = "instrument.instrumentId";
inline constexpr auto ROOT_NODE__INSTRUMENT_VERSION_FIELD = "instrument.instrumentVersion";
inline constexpr auto ROOT_NODE__INSTRUMENT_COLOR_FIELD = "instrument.instrumentColor";
inline constexpr auto ROOT_NODE__INSTRUMENT_KEY_RANGE_LOW_FIELD = "instrument.instrumentKeyRangeLow";
inline constexpr auto ROOT_NODE__INSTRUMENT_KEY_RANGE_HIGH_FIELD = "instrument.instrumentKeyRangeHigh";
inline constexpr auto ROOT_NODE__INSTRUMENT_PERFORMANCE_TYPE_FIELD = "instrument.instrumentPerformanceType";
inline constexpr auto ROOT_NODE__INSTRUMENT_SWITCH_TYPE_FIELD = "instrument.instrumentSwitchType";
inline constexpr auto ROOT_NODE__INSTRUMENT_CAN_USE_TEMPO_SETTINGS_FIELD = "instrument.instrumentCanUseTempoSettings";
// The key of the whole node. The same text is also the first part of the paths that follow, so if
// this node is renamed, those strings must be changed too.
inline constexpr auto ROOT_NODE__OFFLIINE_FALLBACK_NODE = "offlineFallback";
// The instrument's fields are split between two nodes: "instrument" at the root, and another
// "instrument" within "offlineFallback". The names of the constants don't show which one is meant,
// so check the path before adding or moving a field.
inline constexpr auto ROOT_NODE__INSTRUMENT_SORT_INDEX_FIELD = "offlineFallback.instrument.instrumentSortIndex";
inline constexpr auto ROOT_NODE__INSTRUMENT_TITLE_FIELD = "offlineFallback.instrument.instrumentTitle";
inline constexpr auto ROOT_NODE__INSTRUMENT_FOLDER_FIELD = "offlineFallback.instrument.instrumentFolder";
inline constexpr auto ROOT_NODE__INSTRUMENT_GENRE_FIELD = "offlineFallback.instrument.instrumentGenre";
inline constexpr auto ROOT_NODE__INSTRUMENT_KEYWORDS_FIELD = "offlineFallback.instrument.instrumentKeywords";
// The collection is nested in the fallback's instrument. The path still starts at the root, so
// code that already holds the "collection" node can't use this constant on it.
inline constexpr auto ROOT_NODE__COLLECTION_ID_FIELD = "offlineFallback.instrument.collection.collectionId";
inline constexpr auto ROOT_NODE__COLLECTION_TITLE_FIELD = "offlineFallback.instrument.collection.collectionTitle";
inline constexpr auto ROOT_NODE__COLLECTION_SUBTITLE_FIELD = "offlineFallback.instrument.collection.collectionSubtitle";
inline constexpr auto ROOT_NODE__COLLECTION_SMALL_THUMBNAIL_FILENAME_FIELD =
    "offlineFallback.instrument.collection.collectionSmallThumbnailFilename";
inline constexpr auto ROOT_NODE__COLLECTION_BIG_THUMBNAIL_FILENAME_FIELD =
    "offlineFallback.instrument.collection.collectionBigThumbnailFilename";
inline constexpr auto ROOT_NODE__COLLECTION_GENRE_FIELD = "offlineFallback.instrument.collection.collectionGenre";
inline constexpr auto ROOT_NODE__COLLECTION_KEYWORDS_FIELD = "offlineFallback.instrument.collection.collectionKeywords";
inline constexpr auto ROOT_NODE__COLLECTION_DEVELOPER_FIELD =
    "offlineFallback.instrument.collection.collectionDeveloper";
inline constexpr auto ROOT_NODE__COLLECTION_STUDIO_FIELD = "offlineFallback.instrument.collection.collectionStudio";
inline constexpr auto ROOT_NODE__COLLECTION_CITY_FIELD = "offlineFallback.instrument.collection.collectionCity";
// The deepest level: "offlineFallback", "instrument", "collection", "series", and then the field.
// Renaming one of the outer nodes affects these paths as well as the shorter ones above.
inline constexpr auto ROOT_NODE__SERIES_ID_FIELD = "offlineFallback.instrument.collection.series.seriesId";
inline constexpr auto ROOT_NODE__SERIES_TITLE_FIELD = "offlineFallback.instrument.collection.series.seriesTitle";
inline constexpr auto ROOT_NODE__SERIES_GENRE_FIELD = "offlineFallback.instrument.collection.series.seriesGenre";
// Required. `findPatchReferences` reads it with `getArrayItems`, which throws if the array is
// missing, while the presets are read with `tryGetArrayItems`.
inline constexpr auto ROOT_NODE__ARTICULATIONS_ARRAY = "articulations";
// Belongs to the "instrument" node at the root, like the ID and the version, and not to the
// fallback's instrument.
inline constexpr auto ROOT_NODE__INSTRUMENT_PERFORMANCE_SCRIPT_FIELD = "instrument.instrumentPerformanceScript";
inline constexpr auto ROOT_NODE__MIC_EFFECTS_ARRAY = "micEffects";
// Optional. A document without presets simply adds no references for them.
inline constexpr auto ROOT_NODE__POLYMAPPRESETS_ARRAY = "polyMapPresets";

// The keys from here on are relative to their own node and have no dots. Get the node first, for
// example with `getNode(ROOT_NODE__ADAPTIVE_LEGATO_NODE)`, and then look up the key in it.
inline constexpr auto ADAPTIVE_LEGATO_NODE__AMPLITUDE_LO_TIME_FIELD = "amplitudeLoTime";
inline constexpr auto ADPATIVE_LEGATO_NODE__AMPLITUDE_HI_TIME_FIELD = "amplitudeHiTime";
inline constexpr auto ADAPTIVE_LEGATO_NODE__OFFSET_LO_TIME_FIELD = "offsetLoTime";
inline constexpr auto ADAPTIVE_LEGATO_NODE__OFFSET_HI_TIME_FIELD = "offsetHiTime";
// The key "dynamicLayers" also exists in the dynamics options and in the legato features. The
// items differ: only those of the dynamics options have keys for a title and an enabled state
// here, the others just have a loudness.
inline constexpr auto ADAPTIVE_LEGATO_NODE__DYNAMIC_LAYERS_ARRAY = "dynamicLayers";
// Must stay equal to the key of the same array in the legato options. `addFeatures` handles both
// nodes, but reads the array with the constant of the legato options, so a different text here
// would have no effect there.
inline constexpr auto ADAPTIVE_LEGATO_NODE__LEGATO_ZONE_TYPE_FEATURES_ARRAY = "legatoZoneTypeFeatures";

inline constexpr auto ADAPTIVE_LEGATO_DYNAMIC_LAYER_NODE__LOUDNESS_FIELD = "loudness";

// Required in each articulation, and also in each zone of a preset, because `findPatchReferences`
// reads both in the same way. If it is missing, `InvalidJSONPathError` is thrown.
inline constexpr auto ARTICULATION_NODE__ID_FIELD = "articulationId";
inline constexpr auto ARTICULATION_NODE__TITLE_FIELD = "articulationTitle";
inline constexpr auto ARTICULATION_NODE__ACTIVE_FIELD = "active";
inline constexpr auto ARTICULATION_NODE__VOLUME_FIELD = "articulationVolume";
inline constexpr auto ARTICULATION_NODE__KEY_RANGE_LOW_FIELD = "articulationKeyRangeLow";
// A separate key next to "articulationKeyRangeLow", which it doesn't replace. Several fields have
// such a partner whose key starts with "defined", so code that copies or renames one of them has
// to consider both.
inline constexpr auto ARTICULATION_NODE__DEFINED_KEY_RANGE_LOW_FIELD = "definedArticulationKeyRangeLow";
inline constexpr auto ARTICULATION_NODE__KEY_RANGE_HIGH_FIELD = "articulationKeyRangeHigh";
inline constexpr auto ARTICULATION_NODE__TEMPO_SYNC_FIELD = "articulationTempoSync";
inline constexpr auto ARTICULATION_NODE__DEFINED_KEY_RANGE_HIGH_FIELD = "definedArticulationKeyRangeHigh";
inline constexpr auto ARTICULATION_NODE__KEY_RANGE_LOCKED_FIELD = "articulationKeyRangeLocked";
// The key of a nested node. Its fields are the `VOICE_STEALING_NODE` constants, and they can't be
// found in the articulation itself.
inline constexpr auto ARTICULATION_NODE__VOICE_STEALING_NODE = "voiceStealing";
inline constexpr auto ARTICULATION_NODE__VARIATION_CC_FIELD = "variationCC";
inline constexpr auto ARTICULATION_NODE__DEFINED_VARIATION_CC_FIELD = "definedVariationCC";
inline constexpr auto ARTICULATION_NODE__VARIATION_CC_VALUE_FIELD = "variationCCValue";
inline constexpr auto ARTICULATION_NODE__VARIATIONS_ARRAY = "variations";
inline constexpr auto ARTICULATION_NODE__TEMPO_SETTINGS_NODE = "tempoSettings";
inline constexpr auto ARTICULATION_NODE__MAIN_OPTIONS_NODE = "mainOptions";
inline constexpr auto ARTICULATION_NODE__ROUND_ROBIN_OPTIONS_NODE = "roundRobinOptions";
inline constexpr auto ARTICULAITON_NODE__DYNAMICS_OPTIONS_NODE = "dynamicsOptions";
inline constexpr auto ARTICULATION_NODE__ENVELOPE_OPTIONS_NODE = "envelopeOptions";
// Optional. `findPatchReferences` looks for legato features in this node and skips the
// articulation's features if the node is missing. It does the same for the zones of presets.
inline constexpr auto ARTICULATION_NODE__LEGATO_OPTIONS_NODE = "legatoOptions";
inline constexpr auto ARTICULATION_NODE__KEY_RANGE_EXCLUSIONS_ARRAY = "articulationKeyRangeExclusions";
// The name of the SFZ file, without the folder, which comes from `getPatchFolder`. The node that
// holds this field is the one stored in `QvPatchReference`. Legato features use the same key, but
// their files are in a different folder.
inline constexpr auto ARTICULATION_NODE__FILENAME_FIELD = "filename";
inline constexpr auto ARTICULATION_NODE__TRANSPOSITION_FIELD = "transposition";

inline constexpr auto VOICE_STEALING_NODE__SOFT_VOICE_LIMIT_FIELD = "softVoiceLimit";
inline constexpr auto VOICE_STEALING_NODE__SOFT_VOICE_FADE_OUT_TIME_FIELD = "softVoiceFadeOutTime";

inline constexpr auto VARIATION_NODE__TITLE_FIELD = "title";
// The text "fromValue" is used in four kinds of nodes, each with its own constant. Choose the
// constant by the node that is read, so that a later change to one node doesn't affect the others.
inline constexpr auto VARIATION_NODE__FROM_VALUE_FIELD = "fromValue";

// The tempo settings consist of three pairs: a key that starts with "can" and the setting itself.
// The keys of a pair are independent fields, so writing one doesn't update the other.
inline constexpr auto TEMPO_SETTINGS_NODE__CAN_SYNC_TO_HOST_FIELD = "canSyncToHost";
inline constexpr auto TEMPO_SETTINGS_NODE__SYNC_TO_HOST_FIELD = "syncToHost";
inline constexpr auto TEMPO_SETTINGS_NODE__CAN_LOCK_TO_BEAT_FIELD = "canLockToBeat";
inline constexpr auto TEMPO_SETTINGS_NODE__LOCK_TO_BEAT_FIELD = "lockToBeat";
inline constexpr auto TEMPO_SETTINGS_NODE__CAN_AUTO_TEMPO_FIELD = "canAutoTempo";
inline constexpr auto TEMPO_SETTINGS_NODE__AUTO_TEMPO_FIELD = "autoTempo";

inline constexpr auto MAIN_OPTIONS_NODE__PURGE_FIELD = "purge";
inline constexpr auto MAIN_OPTIONS_NODE__CAN_USE_RELEASES_FIELD = "canUseReleases";
inline constexpr auto MAIN_OPTIONS_NODE__RELEASES_FIELD = "releases";
inline constexpr auto MAIN_OPTIONS_NODE__DEFINED_RELEASES_FIELD = "definedReleases";
inline constexpr auto MAIN_OPTIONS_NODE__XFADE_FIELD = "xfade";
// Written with a capital "F", unlike "xfade". Keys in JSON are case-sensitive, so this one can't
// be derived by putting "defined" in front of the other key.
inline constexpr auto MAIN_OPTIONS_NODE__DEFINED_XFADE_FIELD = "definedXFade";
inline constexpr auto MAIN_OPTIONS_NODE__CAN_AUTO_SUSTAIN_FIELD = "canAutoSustain";
inline constexpr auto MAIN_OPTIONS_NODE__AUTO_SUSTAIN_ENABLED_FIELD = "autoSustainEnabled";
inline constexpr auto MAIN_OPTIONS_NODE__RELEASE_VOLUME_FIELD = "releaseVolume";
inline constexpr auto MAIN_OPTIONS_NODE__DEFINED_RELEASE_VOLUME_FIELD = "definedReleaseVolume";
inline constexpr auto MAIN_OPTIONS_NODE__SUSTAIN_PEDAL_ENABLED = "sustainPedalEnabled";
inline constexpr auto MAIN_OPTIONS_NODE__MOD_WHEEL_CONTROL_FIELD = "modwheelControl";
inline constexpr auto MAIN_OPTIONS_NODE__HAS_ALTERNATIVE_RELEASE_FIELD = "hasAlternativeRelease";
// The key starts with "defined", although the constant's name doesn't say so. Unlike the release
// volume, there is no second key without this prefix.
inline constexpr auto MAIN_OPTIONS_NODE__ALTERNATIVE_RELEASE_CC_FIELD = "definedAlternativeReleaseCC";

inline constexpr auto ROUND_ROBIN_OPTIONS_NODE__NEIGHBOR_RR_FIELD = "neighborRR";
inline constexpr auto ROUND_ROBIN_OPTIONS_NODE__RANDOM_RR_FIELD = "randomRR";
inline constexpr auto ROUND_ROBIN_OPTIONS_NODE__CAN_USE_SYLLABLE_RR_FIELD = "canUseSyllableRR";
inline constexpr auto ROUND_ROBIN_OPTIONS_NODE__SYLLABLE_RR_FIELD = "syllableRR";
inline constexpr auto ROUND_ROBIN_OPTIONS_NODE__NEW_NOTE_RESETS_FIELD = "newNoteResets";
// The unit is part of the key: milliseconds.
inline constexpr auto ROUND_ROBIN_OPTIONS_NODE__RESET_AFTER_MS_FIELD = "resetAfterMS";
inline constexpr auto ROUND_ROBIN_OPTIONS_NODE__ROUND_ROBINS_ARRAY = "roundRobins";

// The only key for the items of "roundRobins". They have no key for an id or a title.
inline constexpr auto ROUND_ROBIN_NODE__ENABLED_FIELD = "enabled";

inline constexpr auto DYNAMICS_OPTIONS_NODE__NIENTE_FIELD = "niente";
inline constexpr auto DYNAMICS_OPTIONS_NODE__SOFT_LOW_LAYER_FIELD = "softLowLayer";
inline constexpr auto DYNAMICS_OPTIONS_NODE__CON_SORDINO_FIELD = "conSordino";
inline constexpr auto DYNAMICS_OPTIONS_NODE__CUT_OFF_FILTER_FIELD = "cutOffFilter";
inline constexpr auto DYNAMICS_OPTIONS_NODE__FILTER_RANGE_FIELD = "filterRange";
inline constexpr auto DYNAMICS_OPTIONS_NODE__VOLUME_RANGE_FIELD = "volumeRange";
inline constexpr auto DYNAMICS_OPTIONS_NODE__DYNAMIC_LAYERS_ARRAY = "dynamicLayers";
// The items of this array are described by the `CON_SORDINO_BAND_NODE` constants: frequency, Q
// factor and gain.
inline constexpr auto DYNAMICS_OPTIONS_NODE__CON_SORDINO_BANDS_ARRAY = "conSordinoBands";

inline constexpr auto DYNAMIC_LAYER_NODE__TITLE_FIELD = "title";
inline constexpr auto DYNAMIC_LAYER_NODE__LOUDNESS_FIELD = "loudness";
inline constexpr auto DYNAMIC_LAYER_NODE__ENABLED_FIELD = "enabled";

inline constexpr auto ENVELOPE_OPTIONS_NODE__ADHSR_FILTER_ATTACK_FIELD = "adhsrFilterAttack";
inline constexpr auto ENVELOPE_OPTIONS_NODE__ADHSR_FILTER_ATTACK_SLOPE_FIELD = "adhsrFilterAttackSlope";
inline constexpr auto ENVELOPE_OPTIONS_NODE__ADHSR_FILTER_RELEASE_FIELD = "adhsrFilterRelease";
inline constexpr auto ENVELOPE_OPTIONS_NODE__ADHSR_FILTER_RELEASE_SLOPE_FIELD = "adhsrFilterReleaseSlope";

inline constexpr auto LEGATO_OPTIONS_NODE__CAN_USE_ADAPTIVE_LEGATO_FIELD = "canUseAdaptiveLegato";
inline constexpr auto LEGATO_OPTIONS_NODE__LEGATO_FIELD = "legato";
inline constexpr auto LEGATO_OPTIONS_NODE__LEGATO_VOLUME_FIELD = "legatoVolume";
inline constexpr auto LEGATO_OPTIONS_NODE__LEGATO_RELEASE_VOLUME_FIELD = "legatoReleaseVolume";
inline constexpr auto LEGATO_OPTIONS_NODE__LEGATO_RELEASE_VOLUME_RANGE_FIELD = "legatoReleaseVolumeRange";
inline constexpr auto LEGATO_OPTIONS_NODE__LEGATO_SECOND_LONG_NOTE_STARTOFFSET_FIELD = "secondLongNoteStartOffset";
// `addFeatures` uses this constant for the articulations, for the zones of presets, and for the
// root's "adaptiveLegato" node. If the array is missing, no features are added.
inline constexpr auto LEGATO_OPTIONS_NODE__LEGATO_ZONE_TYPE_FEATURES_ARRAY = "legatoZoneTypeFeatures";
inline constexpr auto LEGATO_OPTIONS_NODE__LEGATO_SPEED_ZONES_ARRAY = "legatoSpeedZones";
inline constexpr auto LEGATO_OPTIONS_NODE__LEGATO_VELOCITY_ZONES_ARRAY = "legatoVelocityZones";
inline constexpr auto LEGATO_OPTIONS_NODE__LEGATO_ZONES_ARRAY = "legatoZones";

// Required in each legato feature, because `findPatchReferences` throws if it is missing. It
// becomes the last id of the reference, after those of the preset and the articulation, if there
// are any.
inline constexpr auto LEGATO_ZONE_TYPE_FEATURE_NODE__ID_FIELD = "id";
inline constexpr auto LEGATO_ZONE_TYPE_FEATURE_NODE__TITLE_FIELD = "title";
// The same text as the articulation's key, which lets code read the file name from a
// `QvPatchReference` without knowing its type. The type still matters for the folder.
inline constexpr auto LEGATO_ZONE_TYPE_FEATURE_NODE__FILENAME_FIELD = "filename";
inline constexpr auto LEGATO_ZONE_TYPE_FEATURE_NODE__HOLD_FIELD = "hold";
inline constexpr auto LEGATO_ZONE_TYPE_FEATURE_NODE__DECAY_FIELD = "decay";
inline constexpr auto LEGATO_ZONE_TYPE_FEATURE_NODE__DECAY_SLOPE_FIELD = "decaySlope";
inline constexpr auto LEGATO_ZONE_TYPE_FEATURE_NODE__DYNAMIC_LAYERS_ARRAY = "dynamicLayers";

inline constexpr auto LEGATO_ZONE_TYPE_FEATURE_DYNAMIC_LAYERS_NODE__LOUDNESS_FIELD = "loudness";

inline constexpr auto LEGATO_SPEED_ZONE_NODE__FROM_VALUE_FIELD = "fromValue";

inline constexpr auto LEGATO_VELOCITY_ZONE_NODE__FROM_VALUE_FIELD = "fromValue";

// A legato zone has one key each for its speed zone, its velocity zone and its zone type. The
// speed and velocity zones have their own arrays in the legato options, next to "legatoZones".
inline constexpr auto LEGATO_ZONE_NODE__SPEED_ZONE_FIELD = "speedZone";
inline constexpr auto LEGATO_ZONE_NODE__VELOCITY_ZONE_FIELD = "velocityZone";
inline constexpr auto LEGATO_ZONE_NODE__ZONE_TYPE_ID_FIELD = "zoneTypeId";
inline constexpr auto LEGATO_ZONE_NODE__LOCKED_FIELD = "locked";

inline constexpr auto CON_SORDINO_BAND_NODE__FREQUENCY_FIELD = "frequency";
inline constexpr auto CON_SORDINO_BAND_NODE__Q_FACTOR_FIELD = "qFactor";
inline constexpr auto CON_SORDINO_BAND_NODE__GAIN_FIELD = "gain";

// Required if the preset has zones, because it becomes the first id of each reference in the
// preset. Note the capital "ID", which differs from "articulationId".
inline constexpr auto POLYMAPPRESET_NODE__ID_FIELD = "polyMapID";
inline constexpr auto POLYMAPPRESET_NODE__TITLE_FIELD = "title";
inline constexpr auto POLYMAPPRESET_NODE__INSERTAFTERARTICIDX_FIELD = "insertAfterArticIdx";
inline constexpr auto POLYMAPPRESET_NODE__VOLUME_FIELD = "volume";
// All in lower case, unlike "articulationKeyRangeLow", so the keys of presets and articulations
// aren't interchangeable.
inline constexpr auto POLYMAPPRESET_NODE__KEYRANGELO_FIELD = "keyrangelo";
inline constexpr auto POLYMAPPRESET_NODE__KEYRANGEHI_FIELD = "keyrangehi";
inline constexpr auto POLYMAPPRESET_NODE__TRANSPOSE_FIELD = "transpose";
inline constexpr auto POLYMAPPRESET_NODE__TRACKING_TYPE_FIELD = "trackingType";
inline constexpr auto POLYMAPPRESET_NODE__SWITCH_MODE_XFADE_FIELD = "switchModeXfade";
inline constexpr auto POLYMAPPRESET_NODE__ACTIVE_FIELD = "active";
// Stored directly in the preset. In an articulation, the same key is one level deeper, in
// "tempoSettings".
inline constexpr auto POLYMAPPRESET_NODE__SYNCTOHOST_FIELD = "syncToHost";
inline constexpr auto POLYMAPPRESET_NODE__VARIATIONCC_FIELD = "variationCC";
inline constexpr auto POLYMAPPRESET_NODE__TEMPOCC_FIELD = "tempoCC";
// The zones in this array are also treated as articulations: `findPatchReferences` reads their
// "articulationId" and "legatoOptions" with the `ARTICULATION_NODE` constants. The constants for
// zone settings below contain only the additional fields.
inline constexpr auto POLYMAPPRESET_NODE__POLYMAPZONESETTINGS_ARRAY = "polyMapZoneSettings";
// Not the same as "active", which the preset has as well. An articulation has a key only for
// "active", and a dynamic layer only for "enabled".
inline constexpr auto POLYMAPPRESET_NODE__ENABLED_FIELD = "enabled";

inline constexpr auto POLYMAPZONESETTINGS_NODE__FROMVALUE_FIELD = "fromValue";
inline constexpr auto POLYMAPZONESETTINGS_NODE__TOVALUE_FIELD = "toValue";
inline constexpr auto POLYMAPZONESETTINGS_NODE__MIDVALUE_FIELD = "midValue";

// The plural "micEffects" occurs only in this key. The other prefixed keys of an effect start with
// "micEffect".
inline constexpr auto MIC_EFFECT_NODE__ID_FIELD = "micEffectsId";
inline constexpr auto MIC_EFFECT_NODE__TYPE_FIELD = "micEffectType";
inline constexpr auto MIC_EFFECT_NODE__ROUTING_ID_FIELD = "micEffectRoutingId";
// The volume and the balance have no "micEffect" prefix. They are the effect's own values,
// separate from "micEffectVolume"-like names and from the "micPositionVolume" and
// "micPositionBalance" fields at the root.
inline constexpr auto MIC_EFFECT_NODE__VOLUME_FIELD = "volume";
inline constexpr auto MIC_EFFECT_NODE__BALANCE_FIELD = "balance";
inline constexpr auto MIC_EFFECT_NODE__BYPASSED_FIELD = "micEffectBypassed";
// The fields for delay and convolution are in the same flat node. Only the words "Delay" and
// "Convolution" in the keys keep them apart, so a new field needs such a word too.
inline constexpr auto MIC_EFFECT_NODE__DELAY_MIX_FIELD = "micEffectDelayMix";
inline constexpr auto MIC_EFFECT_NODE__DELAY_SYNC_FIELD = "micEffectDelaySync";
inline constexpr auto MIC_EFFECT_NODE__DELAY_SYNC_TEMPO_FIELD = "micEffectDelaySyncTempo";
inline constexpr auto MIC_EFFECT_NODE__DELAY_LENGTH_IN_MS_FIELD = "micEffectDelayLengthInMS";
inline constexpr auto MIC_EFFECT_NODE__DELAY_FEEDBACK_FIELD = "micEffectDelayFeedback";
inline constexpr auto MIC_EFFECT_NODE__DELAY_PING_PONG_FIELD = "micEffectDelayPingPong";
inline constexpr auto MIC_EFFECT_NODE__DELAY_LO_CUT_FIELD = "micEffectDelayLoCut";
inline constexpr auto MIC_EFFECT_NODE__DELAY_HI_CUT_FIELD = "micEffectDelayHiCut";
inline constexpr auto MIC_EFFECT_NODE__CONVOLUTION_IR_INDEX_FIELD = "micEffectConvolutionIRIndex";
inline constexpr auto MIC_EFFECT_NODE__CONVOLUTION_DRY_FIELD = "micEffectConvolutionDry";
inline constexpr auto MIC_EFFECT_NODE__CONVOLUTION_DRY_WET_FIELD = "micEffectConvolutionDryWet";
inline constexpr auto MIC_EFFECT_NODE__CONVOLUTION_DRY_LENGTH_FIELD = "micEffectConvolutionDryLength";
inline constexpr auto MIC_EFFECT_NODE__CONVOLUTION_DRY_PREDELAY_FIELD = "micEffectConvolutionDryPredelay";
inline constexpr auto MIC_EFFECT_NODE__CONVOLUTION_DRY_STEREO_IMAGE_FIELD = "micEffectConvolutionDryStereoImage";

} // namespace Sampler::QvMicPositionJSONPath
