#include "QvFrontend/Shop/ShopDocuments.h"

#include "QvBackend/Library/QvLibraryModel.h"

#include <nlohmann/json.hpp>

namespace Sampler::QvBrowserController_detail
{
namespace
{

constexpr int maximumLevels = 32;

/// Returns the instrument and its microphone positions for which `isListed` returns true. Returns nothing if there are
/// no such positions.
std::optional<Json> describe(const QvLibraryInstrumentModel& instrument,
                             bool (*isListed)(const QvLibraryMicPositionModel&))
{
    auto ids = Json::array();
    for (const auto& position : instrument.micPositions.snapshot())
        if (isListed(*position))
            ids.push_back(position->id.get());
    if (ids.empty())
        return std::nullopt;

    Json entry;
    entry["instrument_id"] = instrument.id.get();
    entry["mic_positions"] = std::move(ids);
    return entry;
}

bool isFromShop(const QvLibraryMicPositionModel& position)
{
    return !position.installedInstrumentVersion.get().empty() &&
           position.origin.get() == QvLibraryMicPositionModel::SHOP_ORIGIN;
}

/// Returns null if `value` isn't a JSON object, or has no member with this name and type.
const Json* findMember(const Json& value, const char* name, Json::value_t type)
{
    const auto member = value.find(name);
    return member != value.end() && member->type() == type ? &*member : nullptr;
}

} // namespace

Json getInstalledMicPositionsJson(const QvLibraryModel& library)
{
    auto list = Json::array();
    for (const auto& instrument : library.getAllInstruments())
        if (const auto version = instrument->getInstalledVersion(); !version.empty())
            if (auto entry = describe(*instrument, isFromShop))
            {
                (*entry)["version"] = version;
                list.push_back(std::move(*entry));
            }
    return list;
}

Json getDownloadingMicPositionsJson(const QvLibraryModel& library)
{
    auto list = Json::array();
    for (const auto& instrument : library.getAllInstruments())
        if (instrument->isInstalling())
            if (auto entry = describe(*instrument, [](const auto& position) { return position.isInstalling(); }))
                list.push_back(std::move(*entry));
    return list;
}

std::string serialise(const Json& value)
{
    return value.dump(-1, ' ', false, Json::error_handler_t::replace);
}

std::optional<Json> parse(const std::string& text)
{
    bool isTooDeep = false;
    const auto keep = [&](int enclosingLevels, Json::parse_event_t event, Json&)
    {
        const bool opensLevel = event == Json::parse_event_t::array_start || event == Json::parse_event_t::object_start;
        isTooDeep |= opensLevel && enclosingLevels >= maximumLevels;
        return !isTooDeep;
    };

    auto document = Json::parse(text, keep, /*allow_exceptions=*/false);
    if (isTooDeep || document.is_discarded())
        return std::nullopt;
    return document;
}

std::vector<QvDownloader::DownloadRequest> readDownloadRequests(const Json& document)
{
    std::vector<QvDownloader::DownloadRequest> requests;
    const auto* positions = findMember(document, "micPositions", Json::value_t::array);
    if (positions == nullptr)
        return requests;

    for (const auto& element : *positions)
    {
        const auto* instrumentId = findMember(element, "instrumentId", Json::value_t::string);
        const auto* positionId = findMember(element, "micPositionId", Json::value_t::string);
        const auto* metadataOnly = findMember(element, "metadataOnly", Json::value_t::boolean);
        if (instrumentId == nullptr || positionId == nullptr || metadataOnly == nullptr)
            break;
        requests.push_back(
            {instrumentId->get<std::string>(), positionId->get<std::string>(), metadataOnly->get<bool>()});
    }
    return requests;
}

} // namespace Sampler::QvBrowserController_detail
