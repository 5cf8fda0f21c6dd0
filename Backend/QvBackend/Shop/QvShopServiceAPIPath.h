// The paths of the web service's functions. They are appended to its base address.

#pragma once

namespace Sampler::QvShopServiceAPIPath
{

inline constexpr auto PURCHASED = "/purchased";
inline constexpr auto GET_METADATA_DOWNLOAD_URL = "/download-metadata";
inline constexpr auto GET_SAMPLES_DOWNLOAD_URL = "/get-samples-download-url";
inline constexpr auto SEARCH = "/search";
inline constexpr auto SIMILAR = "/similar";

} // namespace Sampler::QvShopServiceAPIPath
