#include "Backend/Console/ConsoleModel.h"

#include "Backend/BackendConstants.h"
#include "Backend/Console/ConsoleFile.h"
#include "Backend/Exceptions/ExceptionUtils.h"
#include "Backend/Strings/StringUtils.h"

namespace Sampler
{
namespace
{

using namespace ConsoleJSONPath;

/// Reads the settings from a file. Uses Property::store(), because Property::set() would save the file at once. This
/// would overwrite the settings that haven't been read yet.
struct SettingsReader
{
    template <typename T>
    bool read(const char* key, Property<T>& setting)
    {
        try
        {
            if constexpr (std::is_same_v<T, ConsoleMessageSeverity>)
                return store(setting, fromSeverityName(file.getValue<std::string>(key)));
            else
                return store(setting, file.getValue<T>(key));
        }
        catch (const std::runtime_error&)
        {
            unreadableKeys.emplace_back(key);
            return false;
        }
    }

    template <typename T>
    bool store(Property<T>& setting, T value)
    {
        const bool differs = setting.store(value);
        if (differs)
            changed.push_back(&setting);
        return differs;
    }

    const ConsoleFile& file;
    std::vector<ListenerCollectionTrigger<>*> changed;
    std::vector<std::string> unreadableKeys;
};

} // namespace

ConsoleModel::ConsoleModel()
    : logFile(StringUtils::expandEnvironmentVariables(BackendConstants::Logging::DEFAULT_LOG_PATHNAME))
{
    logFile.setLevel(logFileMessageLevel.get());
    logFile.setAutoFlush(autoFlushLogFile.get());
}

void ConsoleModel::addMessage(Severity severity, std::string_view sourceFile, std::uint32_t line,
                              std::string_view title, std::string_view text, std::string_view detail)
{
    dialogMessageDismissed.set(false);

    if (severity >= logFileMessageLevel.get())
        LogFile::write(severity,
                       StringUtils::concat(title, "\n", text, "\nFile: ", sourceFile, ", Line: ", line, ".\n", detail));

    if (severity < consoleMessageLevel.get())
        return;

    insertMessage({StringUtils::getTimeStamp(), severity, std::string(sourceFile), line, std::string(title),
                   std::string(text), std::string(detail)});
    consoleMessage.notify();
    if (severity >= dialogMessageLevel.get())
        currentMessage.notify();
}

void ConsoleModel::addMessage(Severity severity, std::string_view sourceFile, std::uint32_t line,
                              std::string_view title, std::string_view text, const std::exception& exception)
{
    addMessage(severity, sourceFile, line, title, text, ExceptionUtils::getWhat(exception));
}

void ConsoleModel::addMessage(std::string_view sourceFile, std::uint32_t line, std::string_view title,
                              std::string_view text, std::string_view detail)
{
    addMessage(Severity::ERROR, sourceFile, line, title, text, detail);
}

void ConsoleModel::setDialogMessageLevelExt(Severity level)
{
    dialogMessageLevel.store(level);
    saveToFile();
}

void ConsoleModel::setConsoleMessageLevelExt(Severity level)
{
    consoleMessageLevel.store(level);
    saveToFile();
}

void ConsoleModel::setLogFileMessageLevelExt(Severity level)
{
    logFileMessageLevel.store(level);
    logFile.setLevel(level);
    saveToFile();
}

void ConsoleModel::setAutoFlushLogFileExt(bool flush)
{
    autoFlushLogFile.store(flush);
    logFile.setAutoFlush(flush);
}

const ConsoleMessage* ConsoleModel::getMessageAt(int index) const
{
    return index >= 0 && index < getMessageCount() ? &messages[static_cast<std::size_t>(index)] : nullptr;
}

void ConsoleModel::loadFromFile(const ConsoleFile& file)
{
    SettingsReader reader{file};
    bool thresholdChanged = reader.read(ROOT_NODE__DIALOG_MESSAGE_LEVEL_FIELD, dialogMessageLevel);
    thresholdChanged |= reader.read(ROOT_NODE__CONSOLE_MESSAGE_LEVEL_FIELD, consoleMessageLevel);
    reader.read(ROOT_NODE__MAX_CONSOLE_MESSAGES_FIELD, maxConsoleMessages);
    thresholdChanged |= reader.read(ROOT_NODE__LOG_FILE_MESSAGE_LEVEL_FIELD, logFileMessageLevel);
    reader.read(ROOT_NODE__AUTO_FLUSH_LOG_FILE_FIELD, autoFlushLogFile);
    if (file.hasValue(ROOT_NODE__SYNCHRONOUS_LOG_FILE_FIELD))
        reader.read(ROOT_NODE__SYNCHRONOUS_LOG_FILE_FIELD, synchronousLogFile);
    else
        reader.store(synchronousLogFile, false);

    logFile.setLevel(logFileMessageLevel.get());
    logFile.setAutoFlush(autoFlushLogFile.get());
    for (auto* setting : reader.changed)
        setting->notify();

    if (!reader.unreadableKeys.empty())
        addMessage(__FILE__, __LINE__, "Console Settings", "The settings file is damaged: " + file.getFilePath(),
                   "Defaults are used for: " + StringUtils::join(reader.unreadableKeys, ", "));
    if (thresholdChanged)
        saveToFile();
}

void ConsoleModel::saveToFile(ConsoleFile& file) const
{
    file.setValue(ROOT_NODE__FILE_FORMAT_VERSION_FIELD, ConsoleFile::FILE_FORMAT_VERSION);
    file.setValue(ROOT_NODE__DIALOG_MESSAGE_LEVEL_FIELD, getDialogMessageLevelName());
    file.setValue(ROOT_NODE__CONSOLE_MESSAGE_LEVEL_FIELD, getConsoleMessageLevelName());
    file.setValue(ROOT_NODE__MAX_CONSOLE_MESSAGES_FIELD, maxConsoleMessages.get());
    file.setValue(ROOT_NODE__LOG_FILE_MESSAGE_LEVEL_FIELD, getLogFileMessageLevelName());
    file.setValue(ROOT_NODE__AUTO_FLUSH_LOG_FILE_FIELD, autoFlushLogFile.get());
    file.setValue(ROOT_NODE__SYNCHRONOUS_LOG_FILE_FIELD, synchronousLogFile.get());
}

void ConsoleModel::insertMessage(ConsoleMessage message)
{
    const std::lock_guard guard(messagesMutex);
    messages.push_front(std::move(message));

    const int maximum = maxConsoleMessages.get();
    while (maximum >= 0 && getMessageCount() > maximum)
        messages.pop_back();
}

} // namespace Sampler
