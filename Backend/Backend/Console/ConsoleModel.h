// The one channel through which everything reports. Three thresholds decide whether a message reaches the log file,
// the console's list and a dialog. Reporting.h has the short ways to add a message.

#pragma once

#include "Backend/Console/ConsoleMessage.h"
#include "Backend/Console/LogFile.h"
#include "Backend/Model/Model.h"
#include "Backend/Model/Property.h"
#include "OwnedMutex.h"

#include <cassert>
#include <deque>
#include <exception>

namespace Sampler
{

class ConsoleFile;

/// Any thread may add messages and read the settings; the message thread changes the settings.
class ConsoleModel : public Model
{
public:
    using Severity = ConsoleMessageSeverity;

    /// Setting a threshold saves the settings. Only a message that enters the list can ask for a dialog.
    Property<Severity> dialogMessageLevel{Severity::ERROR, [this](Severity) { saveToFile(); }};
    Property<Severity> consoleMessageLevel{Severity::ERROR, [this](Severity) { saveToFile(); }};
    Property<Severity> logFileMessageLevel{Severity::ERROR,
                                           [this](Severity level) { setLogFileMessageLevelExt(level); }};
    /// A negative number keeps every message.
    Property<int> maxConsoleMessages{100};
    Property<bool> autoFlushLogFile{true, [this](bool flush) { setAutoFlushLogFileExt(flush); }};
    /// Only stored: records are always written at once.
    Property<bool> synchronousLogFile{false};
    /// The dialogs set it, or what has reported the message, once it is no longer true. Every message clears it.
    Property<bool> dialogMessageDismissed{false};

    /// A message has entered the list.
    ListenerCollectionTrigger<> consoleMessage;
    /// The message that has entered the list asks for a dialog.
    ListenerCollectionTrigger<> currentMessage;

    void addMessage(Severity severity, std::string_view sourceFile, std::uint32_t line, std::string_view title,
                    std::string_view text, std::string_view detail);
    void addMessage(Severity severity, std::string_view sourceFile, std::uint32_t line, std::string_view title,
                    std::string_view text, const std::exception& exception);
    /// With the severity ERROR.
    void addMessage(std::string_view sourceFile, std::uint32_t line, std::string_view title, std::string_view text,
                    std::string_view detail);

    /// These notify nobody. The first three save the settings.
    void setDialogMessageLevelExt(Severity level);
    void setConsoleMessageLevelExt(Severity level);
    void setLogFileMessageLevelExt(Severity level);
    void setAutoFlushLogFileExt(bool flush);
    void setSynchronousLogFileExt(bool synchronous) { synchronousLogFile.store(synchronous); }

    std::string getDialogMessageLevelName() const { return toSeverityName(dialogMessageLevel.get()); }
    std::string getConsoleMessageLevelName() const { return toSeverityName(consoleMessageLevel.get()); }
    std::string getLogFileMessageLevelName() const { return toSeverityName(logFileMessageLevel.get()); }
    void setDialogMessageLevelName(std::string_view name) { dialogMessageLevel.set(fromSeverityName(name)); }
    void setConsoleMessageLevelName(std::string_view name) { consoleMessageLevel.set(fromSeverityName(name)); }
    void setLogFileMessageLevelName(std::string_view name) { logFileMessageLevel.set(fromSeverityName(name)); }

    /// Whoever uses the list holds this lock (`std::lock_guard` takes the model), reports nothing meanwhile, and
    /// keeps no message beyond it.
    void lock() { messagesMutex.lock(); }
    void unlock() { messagesMutex.unlock(); }
    bool tryLock() { return messagesMutex.try_lock(); }

    int getMessageCount() const
    {
        assert(messagesMutex.isHeldByThisThread());
        return static_cast<int>(messages.size());
    }
    /// The newest is at 0. Null outside the list.
    const ConsoleMessage* getMessageAt(int index) const;
    bool hasDialogMessage() const { return getMessageCount() > 0; }
    const ConsoleMessage* getDialogMessage() const { return getMessageAt(0); }
    /// Empties the list and notifies nobody.
    void resetDialogMessage() { messages.clear(); }

    virtual void loadFromFile() = 0;
    virtual void saveToFile() = 0;

    /// Applies all six settings, then saves if a threshold has changed. Those that cannot be read keep their values,
    /// and one ERROR names them.
    void loadFromFile(const ConsoleFile& file);
    /// Fills the document; writes nothing to disk.
    void saveToFile(ConsoleFile& file) const;

protected:
    /// Empties and opens the log file.
    ConsoleModel();

    /// Loads the settings. The subclass's constructor calls it.
    void init() { loadFromFile(); }

private:
    void insertMessage(ConsoleMessage message);

    LogFile logFile;
    threading::OwnedMutex messagesMutex;
    std::deque<ConsoleMessage> messages;
};

/// The console of the process, for code that knows only this class. The product defines it.
ConsoleModel& getConsoleModelInstance();

} // namespace Sampler
