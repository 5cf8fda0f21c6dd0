// The JSON keys in "Library.json". The name of each constant consists of the node and the field.

#pragma once

namespace Sampler::QvLibraryJSONPath
{

inline constexpr auto ROOT_NODE__FILE_FORMAT_VERSION_FIELD = "fileFormatVersion";
inline constexpr auto ROOT_NODE__MAX_NUMBER_OF_CONCURRENT_DOWNLOADS_FIELD = "maxNumberOfConcurrentDownloads";
inline constexpr auto ROOT_NODE__RETRY_FAILED_DOWNLOADS_AFTER_SECONDS_FIELD = "retryFailedDownloadsAfterSeconds";
inline constexpr auto ROOT_NODE__TIMEOUT_FAILED_DOWNLOADS_AFTER_SECONDS_FIELD = "timeoutFailedDownloadsAfterSeconds";
inline constexpr auto ROOT_NODE__MIC_MERGE_CLIP_DETECTION_ACTIVE_FIELD = "micMergeClipDetectionActive";
inline constexpr auto ROOT_NODE__USE_DEFAULT_VARIATION_CC_FIELD = "useDefaultVariationCC";
inline constexpr auto ROOT_NODE__SERIES_ARRAY = "series";

inline constexpr auto SERIES_NODE__ID_FIELD = "id";
inline constexpr auto SERIES_NODE__TITLE_FIELD = "title";
inline constexpr auto SERIES_NODE__GENRE_FIELD = "genre";
inline constexpr auto SERIES_NODE__COLLECTIONS_ARRAY = "collections";

inline constexpr auto COLLECTION_NODE__ID_FIELD = "id";
inline constexpr auto COLLECTION_NODE__TITLE_FIELD = "title";
inline constexpr auto COLLECTION_NODE__SMALL_THUMBNAIL_FILENAME_FIELD = "smallThumbnailFilename";
inline constexpr auto COLLECTION_NODE__BIG_THUMBNAIL_FILENAME_FIELD = "bigThumbnailFilename";
inline constexpr auto COLLECTION_NODE__SUBTITLE_FIELD = "subtitle";
inline constexpr auto COLLECTION_NODE__GENRE_FIELD = "genre";
inline constexpr auto COLLECTION_NODE__KEYWORDS_FIELD = "keywords";
inline constexpr auto COLLECTION_NODE__DEVELOPER_FIELD = "developer";
inline constexpr auto COLLECTION_NODE__CITY_FIELD = "city";
inline constexpr auto COLLECTION_NODE__STUDIO_FIELD = "studio";
inline constexpr auto COLLECTION_NODE__INSTRUMENTS_ARRAY = "instruments";
inline constexpr auto COLLECTION_NODE__THUMBNAIL_IMAGE_SIGNATURE_FIELD = "thumbnailImageSignature";

inline constexpr auto INSTRUMENT_NODE__ID_FIELD = "id";
inline constexpr auto INSTRUMENT_NODE__SORT_INDEX_FIELD = "sortIndex";
inline constexpr auto INSTRUMENT_NODE__TITLE_FIELD = "title";
inline constexpr auto INSTRUMENT_NODE__COLOR_FIELD = "color";
inline constexpr auto INSTRUMENT_NODE__ONLINE_VERSION_FIELD = "onlineVersion";
inline constexpr auto INSTRUMENT_NODE__SUBTITLE_FIELD = "subtitle";
inline constexpr auto INSTRUMENT_NODE__FOLDER_FIELD = "folder";
inline constexpr auto INSTRUMENT_NODE__GENRE_FIELD = "genre";
inline constexpr auto INSTRUMENT_NODE__KEYWORDS_FIELD = "keywords";
inline constexpr auto INSTRUMENT_NODE__MIC_POSITIONS_ARRAY = "micPositions";
inline constexpr auto INSTRUMENT_NODE__ARTICULATIONS_ARRAY = "articulations";
inline constexpr auto INSTRUMENT_NODE__POLY_MAP_PRESETS_ARRAY = "polyMapPresets";

inline constexpr auto MIC_POSITION_NODE__ID_FIELD = "id";
inline constexpr auto MIC_POSITION_NODE__TITLE_FIELD = "title";
inline constexpr auto MIC_POSITION_NODE__ORIGIN_FIELD = "origin";
inline constexpr auto MIC_POSITION_NODE__SORT_INDEX_FIELD = "sortIndex";
inline constexpr auto MIC_POSITION_NODE__FILE_PATH_FIELD = "filePath";
inline constexpr auto MIC_POSITION_NODE__INSTALLED_FIELD = "installed";
inline constexpr auto MIC_POSITION_NODE__INSTALLED_INSTRUMENT_VERSION_FIELD = "installedInstrumentVersion";
inline constexpr auto MIC_POSITION_NODE__INSTALLED_CONTENT_SIZE_FIELD = "installedContentSize";
inline constexpr auto MIC_POSITION_NODE__ONLINE_CONTENT_SIZE_FIELD = "onlineContentSize";
inline constexpr auto MIC_POSITION_NODE__DOWNLOAD_DIRECTORY_PATH_FIELD = "downloadDirectoryPath";
inline constexpr auto MIC_POSITION_NODE__CONTENT_DIRECTORY_PATH_FIELD = "contentDirectoryPath";
inline constexpr auto MIC_POSITION_NODE__INSTALLATION_STATUS_FIELD = "installationStatus";
inline constexpr auto MIC_POSITION_NODE__METADATA_ONLY_INSTALLATION_FIELD = "metadataOnlyInstallation";
inline constexpr auto MIC_POSITION_NODE__DOWNLOAD_PAUSED_BY_USER_FIELD = "downloadPausedByUser";
inline constexpr auto MIC_POSITION_NODE__FIRST_DOWNLOAD_FAILURE_TIME_FIELD = "firstDownloadFailureTime";
inline constexpr auto MIC_POSITION_NODE__DOWNLOAD_TO_DELETE_FIELD = "downloadToDelete";

inline constexpr auto ARTICULATION_NODE__ID_FIELD = "id";
inline constexpr auto ARTICULATION_NODE__TITLE_FIELD = "title";
inline constexpr auto ARTICULATION_NODE__AUTO_SUSTAIN_FIELD = "autoSustain";
inline constexpr auto ARTICULATION_NODE__LEGATO_ACTIVE_ON_DEFAULT_FIELD = "legatoActiveOnDefault";

inline constexpr auto POLY_MAP_PRESET_NODE__ID_FIELD = "polyMapID";
inline constexpr auto POLY_MAP_PRESET_NODE__TITLE_FIELD = "title";
inline constexpr auto POLY_MAP_PRESET_NODE__INSERT_AFTER_ARTIC_IDX_FIELD = "insertAfterArticIdx";

} // namespace Sampler::QvLibraryJSONPath
