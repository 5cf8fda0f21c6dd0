// A program for tests that need a new process or several processes. It reads commands from the standard input, and
// answers each one with one line.

#include "Backend/Console/ConsoleFile.h"
#include "Backend/Model/Subscription.h"
#include "QvBackend/Console/QvConsoleModel.h"
#include "QvBackend/Download/QvDownloader.h"
#include "QvBackend/Files/InstrumentReadLock.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Files/QvLibraryFile.h"
#include "QvBackend/Files/QvSamplerFile.h"
#include "QvBackend/Files/QvUserContextFile.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/QvMutabilityPromotor.h"
#include "QvBackend/User/QvUserContextModel.h"

#include <functional>
#include <iostream>
#include <latch>
#include <map>
#include <thread>

namespace
{

using namespace Sampler;

QvBackendFileManager& files()
{
    return QvBackendFileManager::getInstance();
}

std::string describeAccess(bool readonly)
{
    return readonly ? "read-only" : "writable";
}

/// Saves an empty document of the type `File`. Throws `QvReadonlyFileError` if this process has no write access to it.
template <auto save, typename File>
std::string saveEmpty()
{
    (files().*save)(std::make_shared<File>());
    return "saved";
}

std::string countMessages()
{
    auto& console = QvConsoleModel::getInstance();
    const std::lock_guard lock(console);
    return std::to_string(console.getMessageCount());
}

std::string reportError()
{
    auto& console = QvConsoleModel::getInstance();
    bool asksForDialog = false;
    const Subscription subscription(console.currentMessage, [&] { asksForDialog = true; });
    console.addMessage(__FILE__, __LINE__, "Title", "Text", "Detail");
    return asksForDialog ? "shown" : "hidden";
}

std::string startOnTwoThreads()
{
    std::latch start(2);
    std::thread other(
        [&]
        {
            start.arrive_and_wait();
            files();
        });
    start.arrive_and_wait();
    QvConsoleModel::getInstance();
    other.join();
    return "started";
}

/// Waits until a `QvMutabilityPromotor` has given this process write access. Returns whether the user context, the
/// library and the downloader are writable after that.
std::string promote()
{
    const juce::SharedResourcePointer<QvLibraryModel> library;
    const juce::SharedResourcePointer<QvDownloader> downloader;
    QvMutabilityPromotor promotor;
    promotor.waitForThreadToExit(-1);
    runQueuedMessageThreadWork();
    return describeAccess(QvUserContextModel::getInstance().isReadonly()) + " " +
           describeAccess(library->isReadonly()) + " " + describeAccess(downloader->isReadonly());
}

std::string addSeries()
{
    QvLibraryModel library;
    library.addSeries()->id.set("new");
    library.saveToFile();
    return "saved";
}

/// Returns the id of the first series in the library. Waits up to 30 seconds for another process to add it.
std::string waitForSeries()
{
    const juce::SharedResourcePointer<QvLibraryModel> library;
    const QvMutabilityPromotor promotor;
    for (int attempt = 0; attempt < 3000 && library->series.empty(); ++attempt)
    {
        runQueuedMessageThreadWork();
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    return library->series.empty() ? "none" : library->series.at(0)->id.get();
}

std::string startAndDeletePromotor()
{
    QvMutabilityPromotor();
    return describeAccess(files().isReadonly());
}

std::unique_ptr<InstrumentLock> violin;

/// Waits until no other process is changing the violin, and then locks it. Returns "changed" if the file "changed"
/// exists by then.
std::string useViolin()
{
    violin = std::make_unique<InstrumentReadLock>(InstrumentLock::Ids{"violin"});
    return files().fileExists(files().getApplicationDataFilePath("changed")) ? "changed" : "unchanged";
}

std::string changeViolin()
{
    auto change = std::make_unique<InstrumentWriteLock>(InstrumentLock::Ids{"viola", "violin"});
    if (!change->isAllowed())
        return "refused";
    violin = std::move(change);
    return "changing";
}

std::string letGoOfViolin()
{
    violin.reset();
    return "free";
}

const std::map<std::string, std::function<std::string()>> commands{
    {"access", [] { return describeAccess(files().isReadonly()); }},
    {"open lock file as a project",
     [] { return files().loadSamplerFile(files().getSyncFilePath())->isValid() ? "opened" : "no project"; }},
    {"save library", saveEmpty<&QvBackendFileManager::saveLibraryFile, QvLibraryFile>},
    {"save user", saveEmpty<&QvBackendFileManager::saveUserContextFile, QvUserContextFile>},
    {"save console", saveEmpty<&QvBackendFileManager::saveConsoleFile, ConsoleFile>},
    {"count messages", countMessages},
    {"report an error", reportError},
    {"start on two threads", startOnTwoThreads},
    {"promote", promote},
    {"add series", addSeries},
    {"wait for series", waitForSeries},
    {"start and delete promotor", startAndDeletePromotor},
    {"use violin", useViolin},
    {"change violin", changeViolin},
    {"let go of violin", letGoOfViolin},
};

} // namespace

int main()
{
    for (std::string command; std::getline(std::cin, command);)
    {
        try
        {
            std::cout << commands.at(command)() << std::endl;
        }
        catch (const QvReadonlyFileError& error)
        {
            std::cout << error.getMessage() << std::endl;
        }
    }
}
