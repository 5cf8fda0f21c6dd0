// The JSON keys in the catalogue that the web service sends.

#pragma once

namespace Sampler::QvOnlineLibraryJSONPath
{

// Holds the keys of the catalogue as compile-time strings, grouped by the node they occur in. Each
// is a bare key rather than a full path, so it only has meaning relative to its node: the rule
// tables go from "collections" to "instruments", and from there to "articulations" and
// "mic_positions". A changed string here changes what validation looks for.
inline constexpr auto ROOT_NODE__COLLECTIONS_ARRAY = "collections";

inline constexpr auto COLLECTION_NODE__ID_FIELD = "id";
inline constexpr auto COLLECTION_NODE__TITLE_FIELD = "title";
inline constexpr auto COLLECTION_NODE__SUBTITLE_FIELD = "sub_title";
inline constexpr auto COLLECTION_NODE__IMAGE_URL_FIELD = "image_url";
inline constexpr auto COLLECTION_NODE__IMAGE_SIGNATURE_FIELD = "image_signature";
inline constexpr auto COLLECTION_NODE__STUDIO_FIELD = "studio";
inline constexpr auto COLLECTION_NODE__CITY_FIELD = "city";
inline constexpr auto COLLECTION_NODE__SERIES_FIELD = "series";
inline constexpr auto COLLECTION_NODE__SERIES_ID_FIELD = "series_id";
inline constexpr auto COLLECTION_NODE__INSTRUMENTS_ARRAY = "instruments";

inline constexpr auto INSTRUMENT_NODE__ID_FIELD = "id";
// The key isn't plain "version". The rule for it is mandatory, so an instrument that has only
// "version" doesn't fit the schema.
inline constexpr auto INSTRUMENT_NODE__VERSION_FIELD = "version_shop";
inline constexpr auto INSTRUMENT_NODE__TITLE_FIELD = "title";
inline constexpr auto INSTRUMENT_NODE__FOLDER_FIELD = "folder";
inline constexpr auto INSTRUMENT_NODE__SUBTITLE_FIELD = "sub_title";
inline constexpr auto INSTRUMENT_NODE__ARTICULATIONS_ARRAY = "articulations";
inline constexpr auto INSTRUMENT_NODE__POLYMAPPRESETS_ARRAY = "polyMapPresets";
inline constexpr auto INSTRUMENT_NODE__MIC_POSITIONS_ARRAY = "mic_positions";

inline constexpr auto ARTICULATION_NODE__ID_FIELD = "id";
inline constexpr auto ARTICULATION_NODE__TITLE_FIELD = "title";

// Unlike the other nodes, this one has its ID under "polyMapId", not "id".
inline constexpr auto POLYMAPPRESET_NODE__ID_FIELD = "polyMapId";
inline constexpr auto POLYMAPPRESET_NODE__TITLE_FIELD = "title";

inline constexpr auto MIC_POSITION_NODE__ID_FIELD = "id";
inline constexpr auto MIC_POSITION_NODE__TITLE_FIELD = "title";
inline constexpr auto MIC_POSITION_NODE__CONTENT_SIZE_FIELD = "content_size";

} // namespace Sampler::QvOnlineLibraryJSONPath
