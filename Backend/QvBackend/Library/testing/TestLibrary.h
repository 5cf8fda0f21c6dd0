// Helps to test the library. Offers an empty library, and functions that add instruments and import files.

#pragma once

#include "Backend/Console/testing/ReportRecorder.h"
#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/QvLibraryModel.h"

#include "support/Files.h"

namespace test
{

/// Returns the paths of "Library.json" and of its copies.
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

/// Deletes the files of the library before and after a test. The tests can't use separate home folders, because the
/// search index always stays in the home folder of the first test.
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

template <typename Node>
std::shared_ptr<Node> named(std::shared_ptr<Node> node, const std::string& id)
{
    node->id.set(id);
    node->title.set(id);
    return node;
}

/// Returns the ids of all nodes in a snapshot or a vector.
std::vector<std::string> idsOf(const auto& nodes)
{
    std::vector<std::string> ids;
    for (const auto& node : nodes)
        ids.push_back(node->id.get());
    return ids;
}

/// A file that nobody can delete, not even the administrator.
inline constexpr auto undeletableFile = "/proc/self/status";

/// Pairs of a JSON path and a value.
using Fields = std::vector<std::pair<std::string, std::string>>;

/// Returns the text of a valid ".qvmf" file. It describes the position "close" of the instrument "violins". If
/// `withFallback` is true, it also describes the collection "strings" and the series "one".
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
    /// Adds the instrument to a new series and a new collection, which get the same id.
    Sampler::QvLibraryModel::Instrument addInstrument(const std::string& id)
    {
        return named(named(named(library.addSeries(), id)->addCollection(), id)->addInstrument(), id);
    }

    /// Writes a file into the folder `content`, and imports it. Doesn't save the library.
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
