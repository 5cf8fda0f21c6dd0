// Fills the search index with the texts of series, collections and instruments.

#include "QvBackend/Library/QvLibraryModel.h"

#include "Backend/Console/Reporting.h"
#include "QvBackend/Library/DBConnection.h"

namespace Sampler
{
namespace
{

constexpr auto reportTitle = "Indexing Error";

std::string joinWithSpaces(const auto&... texts)
{
    return ((texts.get() + " ") + ...);
}

} // namespace

void QvLibraryModel::insertIntoIndex() const
{
    for (const auto& oneSeries : series.snapshot())
        oneSeries->index();
}

void QvLibraryModel::index() const
{
    runGuarded(reportTitle, "Failed to create searchindex for the library.",
               [this] { QvIndexDBConnection::instance().rebuild([this] { insertIntoIndex(); }); });
}

void QvLibraryModel::indexIfOutdated() const
{
    const auto compareAndIndex = [this]
    {
        if (!QvIndexDBConnection::instance().isBuiltFrom([this] { insertIntoIndex(); }))
            index();
    };
    runGuarded(reportTitle, "Failed to read the searchindex of the library.", compareAndIndex);
}

std::vector<QvIndexEntry> QvLibraryModel::searchLibrary(const std::string& query) const
{
    return QvIndexDBConnection::instance().getSearchRankedResults(query);
}

std::string QvLibrarySeriesModel::getSearchContent() const
{
    return joinWithSpaces(title, genre);
}

void QvLibrarySeriesModel::index() const
{
    for (const auto& collection : collections.snapshot())
        collection->index(id.get(), getSearchContent());
}

std::string QvLibraryCollectionModel::getSearchContent() const
{
    return " " + joinWithSpaces(title, subtitle, genre, keywords, developer, city, studio);
}

void QvLibraryCollectionModel::index(const std::string& seriesId, const std::string& seriesContent) const
{
    const auto content = seriesContent + getSearchContent();
    for (const auto& instrument : instruments.snapshot())
        if (instrument->isInstalled())
            instrument->index(seriesId, id.get(), city.get(), studio.get(), content);
}

std::string QvLibraryInstrumentModel::getSearchContent() const
{
    return joinWithSpaces(title, subtitle, folder, genre, keywords);
}

void QvLibraryInstrumentModel::index(const std::string& seriesId, const std::string& collectionId,
                                     const std::string& city, const std::string& studio,
                                     const std::string& collectionContent) const
{
    QvIndexEntry entry{collectionContent + getSearchContent(), seriesId, collectionId, id.get()};
    for (const auto& articulation : articulations.snapshot())
        entry.searchContent += articulation->title.get() + "  ";
    populateResultData(entry, city, studio);
    QvIndexDBConnection::instance().insertRow(entry, false);
}

void QvLibraryInstrumentModel::populateResultData(QvIndexEntry& entry, const std::string& city,
                                                  const std::string& studio) const
{
    auto& result = entry.resultData;
    result.setValue("City", city);
    result.setValue("Studio", studio);
    result.setValue("MicPositionNumber", micPositions.size());
    result.setValue("Title", title.get());
    result.setValue("Subtitle", subtitle.get());
    result.setValue("Color", color.get());

    const auto titles = result.addArrayNode("ArticulationTitles");
    for (const auto& articulation : articulations.snapshot())
    {
        const auto item = titles->addArrayItemNode();
        item->setValue("Id", articulation->id.get());
        item->setValue("Title", articulation->title.get());
    }
}

} // namespace Sampler
