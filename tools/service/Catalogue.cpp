#include "Catalogue.h"

#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"
#include "TestPages.h"
#include "TestTone.h"
#include "ZipWriter.h"

#include <algorithm>
#include <fstream>
#include <sstream>

namespace service
{
namespace
{

namespace fs = std::filesystem;

struct Recipe
{
    decltype(&content::describeTestTone) describe;
    decltype(&content::writeTestTone) write;
};

Recipe getRecipe(const std::string& id)
{
    return id == "testpages" ? Recipe{content::describeTestPages, content::writeTestPages}
                             : Recipe{content::describeTestTone, content::writeTestTone};
}

Offer makeOffer(const std::string& id, const std::string& title)
{
    return {.id = id, .title = title, .micPositions = getRecipe(id).describe(id).micPositions};
}

content::Instrument describe(const Collection& collection, const Offer& offer)
{
    using namespace Sampler::QvMicPositionJSONPath;

    auto instrument = getRecipe(offer.id).describe(offer.id);
    instrument.title = offer.title;
    instrument.seriesId = collection.seriesId;
    instrument.seriesTitle = collection.seriesTitle;
    instrument.collectionId = collection.id;
    instrument.collectionTitle = collection.title;
    // Mark the instrument as one from the shop. Otherwise, the player wouldn't tell the shop which version is
    // installed.
    instrument.values[ROOT_NODE__ORIGIN_FIELD] = "shop";
    instrument.values[ROOT_NODE__INSTRUMENT_VERSION_FIELD] = offer.version;
    return instrument;
}

/// Writes a ZIP archive that contains this file. The archive is in the same folder.
void zipFile(const fs::path& file, const char* archiveName)
{
    std::ostringstream bytes;
    bytes << std::ifstream(file, std::ios::binary).rdbuf();
    writeZip(file.parent_path() / archiveName, {{file.filename(), bytes.str()}});
}

} // namespace

Catalogue::Catalogue(fs::path packageFolder)
    : folder(std::move(packageFolder)),
      collections{{"strings",
                   "Sine Strings",
                   "Solo players",
                   "orchestra",
                   "Test Orchestra",
                   {makeOffer("violin", "Violin"), makeOffer("viola", "Viola"), makeOffer("cello", "Cello")}},
                  {"winds",
                   "Sine Winds",
                   "First chairs",
                   "orchestra",
                   "Test Orchestra",
                   {makeOffer("flute", "Flute"), makeOffer("oboe", "Oboe")}},
                  {"keys",
                   "Sine Keys",
                   "Small keyboards",
                   "studio",
                   "Test Studio",
                   {makeOffer("celesta", "Celesta"), makeOffer("testpages", "Test Pages")}}}
{
}

std::vector<Collection> Catalogue::getCollections() const
{
    const std::scoped_lock lock(mutex);
    return collections;
}

void Catalogue::addInstrument(const std::string& collectionId, const std::string& id, const std::string& title)
{
    const std::scoped_lock lock(mutex);
    const auto collection = std::ranges::find(collections, collectionId, &Collection::id);
    if (collection == collections.end())
        throw std::out_of_range("There is no such collection.");
    collection->instruments.push_back(makeOffer(id, title));
}

void Catalogue::publishVersion(const std::string& instrumentId, const std::string& version, bool withNewSamples)
{
    const std::scoped_lock lock(mutex);
    const auto [collection, offer] = find(instrumentId);
    offer.version = version;
    writePackages(collection, offer, withNewSamples || !fs::exists(folder / instrumentId));
}

fs::path Catalogue::getArchivePath(const std::string& instrumentId, const std::string& micPositionId,
                                   const std::string& archiveName)
{
    const std::scoped_lock lock(mutex);
    const auto [collection, offer] = find(instrumentId);
    if (std::ranges::count(offer.micPositions, micPositionId, &content::MicPosition::id) == 0)
        throw std::out_of_range("There is no such microphone position.");

    auto path = folder / instrumentId / micPositionId / archiveName;
    if (!fs::exists(path))
        writePackages(collection, offer, true);
    return path;
}

std::pair<const Collection&, Offer&> Catalogue::find(const std::string& instrumentId)
{
    for (auto& collection : collections)
        for (auto& offer : collection.instruments)
            if (offer.id == instrumentId)
                return {collection, offer};
    throw std::out_of_range("There is no such instrument.");
}

void Catalogue::writePackages(const Collection& collection, const Offer& offer, bool withNewSamples) const
{
    const auto packaging = withNewSamples ? content::Packaging::packed : content::Packaging::newMetadata;
    for (const fs::path file : getRecipe(offer.id).write(folder, packaging, describe(collection, offer)))
    {
        zipFile(file.parent_path(), metadataArchive);
        zipFile(file.parent_path().replace_extension(".qvarc"), samplesArchive);
    }
}

} // namespace service
