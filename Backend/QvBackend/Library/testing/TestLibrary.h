// For the library's tests and benchmarks: an empty library, trees built by hand, and mic-position files.

#pragma once

#include "Backend/Console/testing/ReportRecorder.h"
#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/QvLibraryModel.h"

#include "support/Files.h"

namespace test
{

/// "Library.json" and the copies made of it.
inline std::vector<std::filesystem::path> findLibraryFiles()
{
    using Sampler::QvBackendFileManager;
    QvBackendFileManager::ensureApplicationDataDirectoryExists();

    std::vector<std::filesystem::path> found;
    for (const auto& entry :
         std::filesystem::directory_iterator(QvBackendFileManager::getApplicationDataDirectoryPath()))
        if (entry.path().filename().string().starts_with("Library"))
            found.push_back(entry.path());
    std::ranges::sort(found);
    return found;
}

/// The index belongs to the process, so these tests share one home folder and clear it instead.
struct WithoutLibraryFiles
{
    WithoutLibraryFiles() { removeLibraryFiles(); }
    ~WithoutLibraryFiles() { removeLibraryFiles(); }

    static void removeLibraryFiles()
    {
        for (const auto& path : findLibraryFiles())
            std::filesystem::remove_all(path);
    }
};

/// Gives a node its id, and the same as its title.
template <typename Node>
std::shared_ptr<Node> named(std::shared_ptr<Node> node, const std::string& id)
{
    node->id.set(id);
    node->title.set(id);
    return node;
}

/// The ids of a snapshot or a vector of nodes.
std::vector<std::string> idsOf(const auto& nodes)
{
    std::vector<std::string> ids;
    for (const auto& node : nodes)
        ids.push_back(node->id.get());
    return ids;
}

/// The system refuses it to everybody.
inline constexpr auto undeletableFile = "/proc/self/status";

/// Paths and their values.
using Fields = std::vector<std::pair<std::string, std::string>>;

/// A valid ".qvmf" of the position "close" of "violins", in the collection "strings" of the series "one".
inline std::string micPositionText(const Fields& changes = {}, bool withFallback = true)
{
    Sampler::JSONData document(R"({
        "requiredSamplerVersion": "1.0.0", "samplesKey": "AA==", "micPositionId": "close", "micPositionTitle": "Close",
        "instrument": {"instrumentId": "violins", "instrumentVersion": "1.2", "instrumentColor": 7,
                       "instrumentKeyRangeLow": 55, "instrumentKeyRangeHigh": 100},
        "articulations": [{"articulationId": "sus", "articulationTitle": "Sustain", "mainOptions": {},
                           "dynamicsOptions": {"dynamicLayers": []}}]})");
    if (withFallback)
    {
        document.setValue("offlineFallback.instrument.collection.collectionId", "strings");
        document.setValue("offlineFallback.instrument.collection.series.seriesId", "one");
    }
    for (const auto& [path, value] : changes)
        document.setValue(path, value);
    return document.getData();
}

struct TestLibrary : WithoutLibraryFiles
{
    /// In a series and a collection of its own, which have the same id.
    Sampler::QvLibraryModel::Instrument addInstrument(const std::string& id)
    {
        return named(named(named(library.addSeries(), id)->addCollection(), id)->addInstrument(), id);
    }

    /// Writes the file into `content`, and imports it without saving.
    void import(const std::string& text, const std::string& name = "X.qvmf")
    {
        writeFile(content / name, text);
        const auto file = Sampler::QvBackendFileManager::getInstance().loadMicPositionFile(content / name);
        if (!file->isValid())
            throw std::invalid_argument(file->getValidationReport());
        library.importMicPositionFile(*file, false);
    }

    const std::string libraryPath = Sampler::QvBackendFileManager::getLibraryFilePath();
    const ReportRecorder reports;
    const TempDir content;
    Sampler::QvLibraryModel library;
};

} // namespace test
