// A process for the tests of what happens once in a process's life, or between processes. It answers each command
// on its standard input with one line.

#include "Backend/Console/ConsoleFile.h"
#include "QvBackend/Console/QvConsoleModel.h"
#include "QvBackend/Download/QvDownloader.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Files/QvLibraryFile.h"
#include "QvBackend/Sampler/QvMutabilityPromotor.h"
#include "QvBackend/Files/QvUserContextFile.h"
#include "QvBackend/Library/QvLibraryModel.h"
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

std::string describeSave(bool saved)
{
    return saved ? "saved" : "failed";
}

std::string countMessages()
{
    auto& console = QvConsoleModel::getInstance();
    const std::lock_guard lock(console);
    return std::to_string(console.getMessageCount());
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

/// The access of the user context, the library and the downloader after a promoter has run to its end.
std::string promote()
{
    const juce::SharedResourcePointer<QvLibraryModel> library;
    const juce::SharedResourcePointer<QvDownloader> downloader;
    QvMutabilityPromotor promotor;
    promotor.startThread();
    promotor.waitForThreadToExit(-1);
    return describeAccess(QvUserContextModel::getInstance().isReadonly()) + " " +
           describeAccess(library->isReadonly()) + " " + describeAccess(downloader->isReadonly());
}

std::string startAndDeletePromotor()
{
    QvMutabilityPromotor().startThread();
    return describeAccess(files().isReadonly());
}

const std::map<std::string, std::function<std::string()>> commands{
    {"access", [] { return describeAccess(files().isReadonly()); }},
    {"find lock file", [] { return files().fileExists(files().getSyncFilePath()) ? "found" : "missing"; }},
    {"save library", [] { return describeSave(files().saveLibraryFile(std::make_shared<QvLibraryFile>())); }},
    {"save user", [] { return describeSave(files().saveUserContextFile(std::make_shared<QvUserContextFile>())); }},
    {"save console", [] { return describeSave(files().saveConsoleFile(std::make_shared<ConsoleFile>())); }},
    {"count messages", countMessages},
    {"start on two threads", startOnTwoThreads},
    {"promote", promote},
    {"start and delete promotor", startAndDeletePromotor},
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
