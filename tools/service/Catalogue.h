// The instruments that the test service offers:
//
//     series        collection    instruments
//     "orchestra"   "strings"     "violin", "viola", "cello"
//     "orchestra"   "winds"       "flute", "oboe"
//     "studio"      "keys"        "celesta", "testpages"
//
// Each of them has the version 1.0 and the microphone positions "close" and "room". Except for "testpages", they all
// sound like the test instrument "testtone".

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

/// Thread-safe. If an id doesn't exist, the functions throw `std::out_of_range`.
class Catalogue
{
public:
    /// The packages are written to this folder when they are needed for the first time. Packages from an earlier run
    /// are used again.
    explicit Catalogue(std::filesystem::path packageFolder);

    std::vector<Collection> getCollections() const;
    void addInstrument(const std::string& collectionId, const std::string& id, const std::string& title);

    /// If `withNewSamples` is false, only the metadata gets a new version, and the samples stay the same.
    void publishVersion(const std::string& instrumentId, const std::string& version, bool withNewSamples);

    /// `archiveName` is `metadataArchive` or `samplesArchive`. To test a damaged package, overwrite the file at the
    /// returned path.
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
