// The JSON that the player and the shop's pages exchange. docs/shop.md shows it.
// Not as JSONData, which writes every value as a text.

#pragma once

#include "QvBackend/Download/QvDownloader.h"

#include <nlohmann/json_fwd.hpp>

#include <optional>
#include <string>

namespace Sampler
{

class QvLibraryModel;

namespace QvBrowserController_detail
{

using Json = nlohmann::ordered_json;

/// What has come from the shop, whether or not it can be loaded.
Json getInstalledMicPositionsJson(const QvLibraryModel& library);
/// From the suggestion to the import.
Json getDownloadingMicPositionsJson(const QvLibraryModel& library);

/// Compact. Bytes that aren't UTF-8 are replaced.
std::string serialise(const Json& value);
/// Nothing for what isn't strict JSON, or has more than 32 levels.
std::optional<Json> parse(const std::string& text);

/// Those of a page's "vesk://download.positions?" document, up to the first that is malformed.
std::vector<QvDownloader::DownloadRequest> readDownloadRequests(const Json& document);

} // namespace QvBrowserController_detail

} // namespace Sampler
