// The console of the process, shared by all instances of the player, with its settings in "Console.json".

#pragma once

#include "Backend/Console/ConsoleModel.h"

namespace Sampler
{

class QvConsoleModel final : public ConsoleModel
{
public:
    /// Any thread. The first call empties the log file; a damaged settings file does not make it fail.
    static QvConsoleModel& getInstance();

    using ConsoleModel::loadFromFile;
    using ConsoleModel::saveToFile;
    void loadFromFile() override;
    void saveToFile() override;

private:
    QvConsoleModel();
};

} // namespace Sampler
