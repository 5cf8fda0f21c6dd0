// The list of errors and other messages. All players in the process share it. Its settings are saved in "Console.json".

#pragma once

#include "Backend/Console/ConsoleModel.h"

namespace Sampler
{

class QvConsoleModel final : public ConsoleModel
{
public:
    /// Thread-safe. The first call clears the log file and loads the settings. If the settings are damaged, this is
    /// reported, and the defaults are used.
    static QvConsoleModel& getInstance();

    using ConsoleModel::loadFromFile;
    using ConsoleModel::saveToFile;
    void loadFromFile() override;
    void saveToFile() override;

private:
    QvConsoleModel();
};

} // namespace Sampler
