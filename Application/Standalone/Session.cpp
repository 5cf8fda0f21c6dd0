#include "Standalone/Session.h"

#include "Backend/Console/Reporting.h"
#include "Backend/Exceptions/ExceptionUtils.h"
#include "Backend/Exceptions/FirstFailure.h"
#include "Backend/JSON/JSONHash.h"
#include "Backend/Utilities/DiskWriter.h"
#include "Futures.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Files/QvSamplerFile.h"
#include "QvBackend/Sampler/QvSamplerModel.h"

#include <algorithm>
#include <filesystem>
#include <iostream>

#include <fcntl.h>
#include <unistd.h>

namespace Sampler
{
namespace
{

namespace fs = std::filesystem;

constexpr auto reportTitle = "Last Session";
/// The session file contains these values in addition to the project.
constexpr auto projectFileKey = "session.projectFile", areSettingsUnsavedKey = "session.areSettingsUnsaved",
               areInstrumentsUnsavedKey = "session.areInstrumentsUnsaved";

/// If the session file can't be written, unsaved work is saved in a file named "Unsaved <process ID>.qvsave". The
/// process ID is needed because several players may end at the same time.
constexpr auto rescuedPrefix = "Unsaved ", projectExtension = ".qvsave";

/// In seconds. The project is on trial until all its samples are loaded and this time has passed. If the player crashes
/// or freezes during the trial, the project may be the cause. So it isn't loaded again at the next start.
constexpr int lengthOfTrial = 10;
/// The project is saved after this many calls of check(), which a timer calls every second. So even if the computer
/// crashes, the user loses only about a minute of work.
constexpr int checksBetweenSaves = 50;

bool isLoading(const QvSamplerModel& model)
{
    return std::ranges::any_of(model.instruments.snapshot(), [](const auto& instrument)
                               { return QvSamplerModel::getPreloadProgressInstrument(instrument.get()) < 0.999f; });
}

/// Renames the file, so that nothing overwrites it, and tells the user the new path. Returns false if the file can't be
/// renamed.
bool renameAndReport(const std::string& path, const std::string& text, const std::string& reason)
{
    const auto copy = QvBackendFileManager::findFreeDataFilePath("Session", projectExtension);
    std::error_code refused;
    fs::rename(path, copy, refused);
    report(ConsoleMessageSeverity::ERROR, reportTitle, text,
           "The project is in " + (refused ? path : copy) + "\n" + reason);
    return !refused;
}

void reportRescuedWork()
{
    std::vector<fs::path> rescued;
    std::error_code unreadable;
    for (const auto& entry :
         fs::directory_iterator(QvBackendFileManager::getApplicationDataDirectoryPath(), unreadable))
        if (entry.path().filename().string().starts_with(rescuedPrefix))
            rescued.push_back(entry.path());
    for (const auto& path : rescued)
        renameAndReport(path, "A player ended before you saved your changes.", "");
}

} // namespace

Session::Session(QvSamplerModel& samplerModel)
    : model(samplerModel),
      path(QvBackendFileManager::getApplicationDataFilePath("Session.qvsave")),
      lockPath(QvBackendFileManager::getApplicationDataFilePath(".session")),
      lockFile(lockPath, O_RDWR | O_CREAT),
      // When the user saves the project, let the next check() save the session too. Otherwise, the next start after a
      // crash would load an older state, and the user could overwrite the newer project with it.
      projectSaved(model.projectSaved, [this] { checksSinceSave = checksBetweenSaves; })
{
}

Session::~Session()
{
    if (mayWrite)
        setOnTrial(false);
}

void Session::restore()
{
    reportRescuedWork();
    if (!lockFile.lockByte(0, F_WRLCK))
        return;
    mayWrite = true;
    std::error_code unreadable;
    if (fs::exists(path, unreadable))
    {
        if (isOnTrial())
            setAside("The player crashed or froze soon after it had loaded the last project.", "");
        else
            load();
    }
    else
        setOnTrial(false);
    startTimer(1000);
}

void Session::load()
{
    setOnTrial(true);
    checksOnTrial = lengthOfTrial;
    QvSamplerFile project;
    project.load(path);
    // If one part of the project is invalid, load the rest anyway, because it is the user's work.
    FirstFailure failure;
    failure.run([&] { model.loadFromFile(project); });
    failure.run(
        [&]
        {
            model.projectFile.set(project.getValue(projectFileKey, ""));
            model.getUnsavedWork().markAsUnsaved({.settings = project.getValue(areSettingsUnsavedKey, false),
                                                  .instruments = project.getValue(areInstrumentsUnsavedKey, false)});
        });
    try
    {
        failure.rethrow();
    }
    catch (const std::exception& error)
    {
        setAside("The last project could not be loaded completely.", ExceptionUtils::getWhat(error));
    }
}

void Session::setAside(const std::string& text, const std::string& reason)
{
    mayWrite = renameAndReport(path, text, reason);
    if (mayWrite)
        setOnTrial(false);
}

bool Session::isOnTrial() const
{
    std::error_code missing;
    return fs::file_size(lockPath, missing) > 0 && !missing;
}

void Session::setOnTrial(bool isOn) const
{
    // The flag is stored as the size of the file, because the size can be changed even if the disk is full. An error
    // can be ignored: it means that the folder can't be written to, so no project is saved there either.
    std::error_code refused;
    fs::resize_file(lockPath, isOn ? 1 : 0, refused);
}

void Session::check()
{
    if (!mayWrite)
        return;
    if (checksOnTrial > 0)
    {
        checksOnTrial = isLoading(model) ? lengthOfTrial : checksOnTrial - 1;
        if (checksOnTrial == 0)
            setOnTrial(false);
    }
    if (++checksSinceSave >= checksBetweenSaves)
        beginSaving();
    reportFailure();
}

bool Session::save()
{
    if (!mayWrite)
        return false;
    beginSaving();
    writing.end.wait();
    // If the project couldn't be saved, the caller tells the user. Update `isLossKnown`, so that reportFailure()
    // doesn't report the same failure again.
    updateLoss();
    return !writing.hasFailed();
}

void Session::saveOrRescue()
{
    if (save() || !model.getUnsavedWork().exists())
        return;
    QvSamplerFile project;
    model.saveToFile(project);
    const auto name = rescuedPrefix + std::to_string(::getpid()) + projectExtension;
    if (!project.save(QvBackendFileManager::getApplicationDataFilePath(name)))
        std::cerr << "Unsaved work is lost: " << project.getSaveError() << std::endl;
    // From now on, only new changes count as unsaved. So the same work isn't saved twice.
    model.getUnsavedWork().clear();
}

void Session::beginSaving()
{
    checksSinceSave = 0;
    const auto project = std::make_shared<QvSamplerFile>();
    model.saveToFile(*project);
    const auto unsaved = model.getUnsavedWork().findIn(*project);
    project->setValue(areSettingsUnsavedKey, unsaved.settings);
    project->setValue(areInstrumentsUnsavedKey, unsaved.instruments);
    project->setValue(projectFileKey, model.projectFile.get());

    const auto content = hashContent(*project);
    if (writing.end.valid() && writing.content == content && !writing.hasFailed())
        return;
    const auto failure = std::make_shared<std::string>();
    const auto write = [project, failure, target = path]
    {
        if (!project->save(target))
            *failure = project->getSaveError();
    };
    writing = {content, unsaved.any(), DiskWriter::add(path, write), failure};
}

bool Session::Writing::hasEnded() const
{
    return end.valid() && threading::isReady(end);
}

void Session::reportFailure()
{
    if (!writing.hasEnded())
        return;
    const bool wasKnown = isLossKnown;
    updateLoss();
    if (isLossKnown && !wasKnown)
        report(ConsoleMessageSeverity::ERROR, reportTitle,
               "Your unsaved changes can't be kept for the next start. Save your project.",
               path + ": " + *writing.failure);
}

void Session::updateLoss()
{
    isLossKnown = writing.hasFailed() && (writing.isUnsaved || isLossKnown);
}

} // namespace Sampler
