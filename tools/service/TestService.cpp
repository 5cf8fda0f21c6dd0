#include "TestService.h"

#include "Backend/JSON/JSONData.h"
#include "Backend/Strings/StringUtils.h"
#include "Pages.h"
#include "QvBackend/Files/QvUserContextFile.h"
#include "QvBackend/Shop/QvOnlineLibraryJSONPath.h"
#include "Thumbnail.h"

#include <algorithm>

namespace service
{
namespace
{

using namespace Sampler;
using namespace QvOnlineLibraryJSONPath;

/// The approximate size of the samples in bytes. The exact size isn't known, because the samples are only written when
/// somebody downloads them.
constexpr auto contentSize = "500000";

using PageMaker = std::string (*)(const std::vector<Collection>&);
const std::map<std::string, PageMaker> pages{
    {paths::storePage, makeStorePage}, {paths::licensesPage, makeLicensesPage}, {paths::accountPage, makeAccountPage}};

void write(JSONNode& node, const content::Values& values)
{
    for (const auto& [key, text] : values)
        node.setValue(key, text);
}

JSONNode addItem(JSONNode& parent, const char* array, const content::Values& values)
{
    auto item = *parent.addArrayNode(array)->addArrayItemNode();
    write(item, values);
    return item;
}

std::string toJSON(const content::Values& values)
{
    JSONData document;
    write(document, values);
    return document.getData();
}

Answer answerJSON(std::string text, int status = 200)
{
    return {.status = status, .contentType = "application/json", .body = std::move(text)};
}

Answer refuse(int status, const std::string& message)
{
    return answerJSON(toJSON({{"error", "true"}, {"message", message}}), status);
}

void addInstrument(JSONNode& collection, const Offer& offer)
{
    auto instrument = addItem(collection, COLLECTION_NODE__INSTRUMENTS_ARRAY,
                              {{INSTRUMENT_NODE__ID_FIELD, offer.id},
                               {INSTRUMENT_NODE__TITLE_FIELD, offer.title},
                               {INSTRUMENT_NODE__VERSION_FIELD, offer.version}});
    for (const auto& position : offer.micPositions)
        addItem(instrument, INSTRUMENT_NODE__MIC_POSITIONS_ARRAY,
                {{MIC_POSITION_NODE__ID_FIELD, position.id},
                 {MIC_POSITION_NODE__TITLE_FIELD, position.title},
                 {MIC_POSITION_NODE__CONTENT_SIZE_FIELD, contentSize}});
}

std::vector<Collection> findByTitle(std::vector<Collection> collections, const std::string& query)
{
    std::erase_if(collections, [&](const auto& each) { return each.title.find(query) == std::string::npos; });
    return collections;
}

/// Returns the other collections of the same series.
std::vector<Collection> findSimilar(std::vector<Collection> collections, const std::string& id)
{
    const auto found = std::ranges::find(collections, id, &Collection::id);
    const auto seriesId = found != collections.end() ? found->seriesId : "";
    std::erase_if(collections, [&](const auto& each) { return each.id == id || each.seriesId != seriesId; });
    return collections;
}

} // namespace

TestService::TestService(const std::filesystem::path& folder, std::optional<Certificate> certificate)
    : apiKey(StringUtils::generateUUID()),
      catalogue(folder / "Packages"),
      server([this](const Request& request) { return answer(request); }, std::move(certificate))
{
}

std::string TestService::makeUserSettings() const
{
    using namespace QvUserContextJSONPath;
    return toJSON({{ROOT_NODE__FILE_FORMAT_VERSION_FIELD, JSONData::FILE_FORMAT_VERSION},
                   {ROOT_NODE__API_KEY_FIELD, apiKey},
                   {ROOT_NODE__SHOP_START_PAGE_URL_FIELD, server.getURL(paths::storePage)},
                   {ROOT_NODE__MY_LICENSES_PAGE_URL_FIELD, server.getURL(paths::licensesPage)},
                   {ROOT_NODE__MY_ACCOUNT_PAGE_URL_FIELD, server.getURL(paths::accountPage)},
                   {ROOT_NODE__WEB_SERVICE_BASE_URL_FIELD, server.getURL(paths::api)},
                   {ROOT_NODE__APPROVED_JAVASCRIPT_BASE_URL_FIELD, server.getURL("/")},
                   {ROOT_NODE__APPROVED_RESOURCE_BASE_URL_FIELD, server.getURL("/")},
                   {ROOT_NODE__ONLINE_CHECK_URL_FIELD, server.getURL(paths::onlineCheck)}});
}

Answer TestService::answer(const Request& request)
try
{
    const auto& path = request.path;
    if (path == paths::onlineCheck)
        return {.body = "User-agent: *\n"};
    if (path.starts_with(paths::thumbnails))
        return {.contentType = "image/png", .body = drawThumbnail(path.substr(path.rfind('/') + 1))};
    if (path.starts_with(paths::samples))
        return answerSamples(path);
    return request.getField("api_key") == apiKey ? answerForm(request) : refuse(403, "The API key is not known.");
}
catch (const std::out_of_range& unknown)
{
    return refuse(404, unknown.what());
}

Answer TestService::answerForm(const Request& request)
{
    const auto& path = request.path;
    const auto instrumentId = request.getField("instrument_id"), positionId = request.getField("mic_position_id");
    if (path == paths::purchased)
        return listCollections(catalogue.getCollections());
    if (path == paths::search)
        return listCollections(findByTitle(catalogue.getCollections(), request.getField("query")));
    if (path == paths::similar)
        return listCollections(findSimilar(catalogue.getCollections(), request.getField("collection_id")));
    if (path == paths::metadata)
        return {.contentType = "application/zip",
                .file = catalogue.getArchivePath(instrumentId, positionId, metadataArchive)};
    if (path == paths::samplesAddress)
    {
        // The address contains a blank, to test that the player encodes it.
        const auto address = server.getURL(paths::samples + escapePathStep(instrumentId) + "/" +
                                           escapePathStep(positionId) + "/all samples.zip");
        return answerJSON(toJSON({{"error", "false"}, {"download_url", address}}));
    }
    if (pages.contains(path))
        return {.contentType = "text/html; charset=utf-8", .body = pages.at(path)(catalogue.getCollections())};
    return refuse(404, "There is no such path.");
}

Answer TestService::answerSamples(const std::string& path)
{
    const auto ids = StringUtils::split(path.substr(std::string_view(paths::samples).size()), "/");
    return {.contentType = "application/zip", .file = catalogue.getArchivePath(ids.at(0), ids.at(1), samplesArchive)};
}

Answer TestService::listCollections(const std::vector<Collection>& collections) const
{
    JSONData document;
    for (const auto& collection : collections)
    {
        auto node = addItem(document, ROOT_NODE__COLLECTIONS_ARRAY,
                            {{COLLECTION_NODE__ID_FIELD, collection.id},
                             {COLLECTION_NODE__TITLE_FIELD, collection.title},
                             {COLLECTION_NODE__SUBTITLE_FIELD, collection.subtitle},
                             {COLLECTION_NODE__SERIES_ID_FIELD, collection.seriesId},
                             {COLLECTION_NODE__SERIES_FIELD, collection.seriesTitle},
                             {COLLECTION_NODE__STUDIO_FIELD, "Loopback Hall"},
                             {COLLECTION_NODE__CITY_FIELD, "Localhost"},
                             {COLLECTION_NODE__IMAGE_URL_FIELD, server.getURL(paths::thumbnails + collection.id)},
                             {COLLECTION_NODE__IMAGE_SIGNATURE_FIELD, collection.id + " 1"}});
        for (const auto& offer : collection.instruments)
            addInstrument(node, offer);
    }
    return answerJSON(document.getData());
}

} // namespace service
