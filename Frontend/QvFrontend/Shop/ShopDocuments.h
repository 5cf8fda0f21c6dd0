// The JSON documents that the player and the web pages of the shop exchange. docs/shop.md describes them.
//
// This code doesn't use JSONData, because JSONData can't write a document that is a list, and writes empty lists as "".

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

/// Lists the microphone positions that were installed from the shop, even if they can't be loaded at the moment.
Json getInstalledMicPositionsJson(const QvLibraryModel& library);
/// Lists the microphone positions that are being installed. This includes downloads that the user hasn't confirmed yet.
Json getDownloadingMicPositionsJson(const QvLibraryModel& library);

/// Returns JSON without spaces or line breaks. Invalid UTF-8 characters are replaced.
std::string serialise(const Json& value);
/// Returns nothing if the text isn't valid JSON or has more than 32 levels.
std::optional<Json> parse(const std::string& text);

/// Reads the downloads that a web page has requested with the link "vesk://download.positions?". Stops at the first
/// invalid entry, and returns the entries before it.
std::vector<QvDownloader::DownloadRequest> readDownloadRequests(const Json& document);

} // namespace QvBrowserController_detail

} // namespace Sampler
