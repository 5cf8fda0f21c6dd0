// What the service offers. Every instrument has the positions "close" and "room", and is in version 1.0. All but
// "testpages" are test tones:
//
//     series        collection    instruments
//     "orchestra"   "strings"     "violin", "viola", "cello"
//     "orchestra"   "winds"       "flute", "oboe"
//     "studio"      "keys"        "celesta", "testpages"

#pragma once

#include "Description.h"

#include <filesystem>
#include <mutex>

namespace service
{

inline constexpr auto metadataArchive = "metadata.zip";
inline constexpr auto samplesArchive = "samples.zip";

struct Offer
{
    std::string id, title;
    std::string version = "1.0";
    std::vector<content::MicPosition> micPositions{};
};

struct Collection
{
    std::string id, title, subtitle;
    std::string seriesId, seriesTitle;
    std::vector<Offer> instruments{};
};

/// Any thread may call. An id that isn't on offer throws `std::out_of_range`.
class Catalogue
{
public:
    /// Packages are written below the folder when they are first asked for. Those of an earlier run stay.
    explicit Catalogue(std::filesystem::path packageFolder);

    std::vector<Collection> getCollections() const;
    void addInstrument(const std::string& collectionId, const std::string& id, const std::string& title);

    /// Without new samples, the new metadata fits the samples that were published before.
    void publishVersion(const std::string& instrumentId, const std::string& version, bool withNewSamples);

    /// Of one of the two archives. A test that wants a bad package writes over the file.
    std::filesystem::path getArchivePath(const std::string& instrumentId, const std::string& micPositionId,
                                         const std::string& archiveName);

private:
    std::pair<const Collection&, Offer&> find(const std::string& instrumentId);
    void writePackages(const Collection& collection, const Offer& offer, bool withNewSamples) const;

    const std::filesystem::path folder;
    mutable std::mutex mutex;
    std::vector<Collection> collections;
};

} // namespace service
