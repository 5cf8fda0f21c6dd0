// The settings file "Console.json". It determines which messages appear in dialogs, in the console and in the log file.

#pragma once

#include "Backend/JSON/JSONFile.h"

namespace Sampler
{

namespace ConsoleJSONPath
{
inline constexpr auto ROOT_NODE__FILE_FORMAT_VERSION_FIELD = "apiVersion";
inline constexpr auto ROOT_NODE__DIALOG_MESSAGE_LEVEL_FIELD = "dialogMessageLevel";
inline constexpr auto ROOT_NODE__CONSOLE_MESSAGE_LEVEL_FIELD = "consoleMessageLevel";
inline constexpr auto ROOT_NODE__MAX_CONSOLE_MESSAGES_FIELD = "maxConsoleMessages";
inline constexpr auto ROOT_NODE__LOG_FILE_MESSAGE_LEVEL_FIELD = "logFileMessageLevel";
inline constexpr auto ROOT_NODE__AUTO_FLUSH_LOG_FILE_FIELD = "autoFlushLogFile";
inline constexpr auto ROOT_NODE__SYNCHRONOUS_LOG_FILE_FIELD = "synchronousLogFile";
} // namespace ConsoleJSONPath

class ConsoleFile : public JSONFile
{
public:
    bool validate() override
    {
        return validateFileFormatVersion(ConsoleJSONPath::ROOT_NODE__FILE_FORMAT_VERSION_FIELD, true);
    }
};

} // namespace Sampler
