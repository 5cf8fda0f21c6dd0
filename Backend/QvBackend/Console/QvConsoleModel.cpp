#include "QvBackend/Console/QvConsoleModel.h"

#include "Backend/Console/ConsoleFile.h"
#include "Backend/Console/Reporting.h"
#include "QvBackend/Files/QvBackendFileManager.h"

namespace Sampler
{

ConsoleModel& getConsoleModelInstance()
{
    return QvConsoleModel::getInstance();
}

QvConsoleModel& QvConsoleModel::getInstance()
{
    const ReportHold hold;
    static QvConsoleModel instance;
    return instance;
}

QvConsoleModel::QvConsoleModel()
{
    runGuarded("Console Settings", "The console settings could not be loaded or saved.", [this] { init(); });
    // Always show errors, even if the saved settings hide them. The user can only open the settings from an error
    // message, and couldn't change them back without one.
    for (auto* level : {&dialogMessageLevel, &consoleMessageLevel})
        level->store(std::min(level->get(), Severity::ERROR));
}

void QvConsoleModel::loadFromFile()
{
    const auto& fileManager = QvBackendFileManager::getInstance();
    if (fileManager.hasConsoleFile())
        loadFromFile(*fileManager.loadConsoleFile());
}

void QvConsoleModel::saveToFile()
{
    const auto file = std::make_shared<ConsoleFile>();
    saveToFile(*file);
    QvBackendFileManager::getInstance().saveConsoleFile(file);
}

} // namespace Sampler
