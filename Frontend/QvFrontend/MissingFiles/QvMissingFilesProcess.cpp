#include "QvFrontend/MissingFiles/QvMissingFilesProcess.h"

#include "Backend/Model/AsyncTriggering.h"
#include "Frontend/RunAndReport.h"
#include "QvBackend/Files/MicPosition/DocumentPath.h"
#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"
#include "QvBackend/Files/QvBackendFileManager.h"

#include <filesystem>
#include <set>

namespace Sampler
{
namespace
{

/// A library may have been written on a system whose paths have backslashes.
juce::String getFileName(const juce::String& path)
{
    return path.substring(path.lastIndexOfAnyOf(path.startsWithChar('/') ? "/" : "/\\") + 1);
}

juce::String getNameOnDisk(const MissingPosition& missing)
{
    return getFileName(getPathOnDisk(missing.searchName));
}

bool isFileOf(const std::string& path, const MissingPosition& missing)
{
    using namespace QvMicPositionJSONPath;
    try
    {
        const auto file = QvBackendFileManager::getInstance().loadMicPositionFile(path);
        return file->isValid() && file->getValue(ROOT_NODE__INSTRUMENT_ID_FIELD, "") == missing.instrumentId &&
               file->getValue(ROOT_NODE__MIC_POSITION_ID_FIELD, "") == missing.micPositionId;
    }
    catch (const std::exception&)
    {
        return false;
    }
}

} // namespace

QvMissingFilesProcess::QvMissingFilesProcess(const juce::File& searchFolder, std::vector<MissingPosition> positions)
    : Thread("QvMissingFilesSearchProcess"), folder(searchFolder), state{std::move(positions)}
{
    if (!startThread())
        state.phase = State::Phase::ended;
}

QvMissingFilesProcess::~QvMissingFilesProcess()
{
    stopThread(-1);
}

QvMissingFilesProcess::State QvMissingFilesProcess::getState() const
{
    const std::lock_guard lock(mutex);
    return state;
}

void QvMissingFilesProcess::run()
{
    const ScopedAsyncTriggering asyncTriggering;
    runAndReport([this] { search(); });
    const std::lock_guard lock(mutex);
    state.phase = State::Phase::ended;
}

void QvMissingFilesProcess::search()
{
    const auto positions = getState().positions;
    juce::StringArray names;
    for (const auto& missing : positions)
        names.add(getNameOnDisk(missing));
    const auto candidates = collectCandidates(names);

    for (std::size_t index = 0; index < positions.size() && !threadShouldExit(); ++index)
    {
        if (positions[index].isFound())
            continue;
        std::unique_lock lock(mutex);
        state.phase = State::Phase::matching;
        state.progress = 0.5 + 0.5 * static_cast<double>(index) / static_cast<double>(positions.size());
        state.soughtFileName = getFileName(positions[index].searchName);
        lock.unlock();
        auto path = findAmong(candidates, positions[index]);
        lock.lock();
        state.positions[index].foundPath = std::move(path);
    }
}

std::vector<juce::File> QvMissingFilesProcess::collectCandidates(const juce::StringArray& names) const
{
    namespace fs = std::filesystem;
    std::set<fs::path> wanted, visited;
    for (const auto& name : names)
        wanted.insert(name.toStdString());

    // Whatever can't be read is passed over.
    std::error_code unreadable;
    std::vector<juce::File> candidates;
    std::vector<fs::path> folders{folder.getFullPathName().toStdString()};
    while (!folders.empty() && !threadShouldExit())
    {
        const auto next = std::move(folders.back());
        folders.pop_back();
        if (!visited.insert(fs::canonical(next, unreadable)).second)
            continue;
        for (fs::directory_iterator entry(next, unreadable), end; entry != end && !threadShouldExit();
             entry.increment(unreadable))
            if (entry->is_directory(unreadable))
                folders.push_back(entry->path());
            else if (wanted.contains(entry->path().filename()) && entry->is_regular_file(unreadable))
                candidates.emplace_back(juce::String(entry->path().string()));
    }
    return candidates;
}

std::string QvMissingFilesProcess::findAmong(const std::vector<juce::File>& candidates,
                                             const MissingPosition& missing) const
{
    const auto name = getNameOnDisk(missing);
    for (const auto& candidate : candidates)
        if (!threadShouldExit() && candidate.getFileName() == name)
            if (auto path = getDocumentPath(candidate.getFullPathName().toStdString()); isFileOf(path, missing))
                return path;
    return {};
}

} // namespace Sampler
