// The console collects the errors, warnings and other messages of the whole program. Depending on its severity, a
// message is written to the log file, added to the console's list, and shown in a dialog. To add a message, use the
// functions in Reporting.h.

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

/// Any thread may add messages and read the settings. Only the message thread may change the settings.
class ConsoleModel : public Model
{
public:
    using Severity = ConsoleMessageSeverity;

    /// A message can appear in three places: in a dialog, in the console's list, and in the log file. Each place has
    /// its own minimum severity. A dialog only shows messages that are also in the list. If you set one of these three
    /// properties, all settings are saved.
    Property<Severity> dialogMessageLevel{Severity::ERROR, [this](Severity) { saveToFile(); }};
    Property<Severity> consoleMessageLevel{Severity::ERROR, [this](Severity) { saveToFile(); }};
    Property<Severity> logFileMessageLevel{Severity::ERROR,
                                           [this](Severity level) { setLogFileMessageLevelExt(level); }};
    /// The maximum number of messages in the console's list. If there are more, the oldest ones are removed. If this
    /// number is negative, the list keeps all messages.
    Property<int> maxConsoleMessages{100};
    Property<bool> autoFlushLogFile{true, [this](bool flush) { setAutoFlushLogFileExt(flush); }};
    /// This setting is only stored and has no effect, because the log file is always written synchronously.
    Property<bool> synchronousLogFile{false};
    /// True if the last message no longer needs a dialog, because the user has closed the dialog or the problem is
    /// solved. Dialogs in other windows then close too. Every new message resets this property to false.
    Property<bool> dialogMessageDismissed{false};

    /// Calls its listeners when a message was added to the list.
    ListenerCollectionTrigger<> consoleMessage;
    /// Calls its listeners when a dialog should show the message that was just added to the list.
    ListenerCollectionTrigger<> currentMessage;

    void addMessage(Severity severity, std::string_view sourceFile, std::uint32_t line, std::string_view title,
                    std::string_view text, std::string_view detail);
    void addMessage(Severity severity, std::string_view sourceFile, std::uint32_t line, std::string_view title,
                    std::string_view text, const std::exception& exception);
    /// Adds a message with the severity ERROR.
    void addMessage(std::string_view sourceFile, std::uint32_t line, std::string_view title, std::string_view text,
                    std::string_view detail);

    /// These functions change a setting without notifying its listeners. The first three also save the settings.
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

    /// Locks the list of messages. You must hold this lock when you call the functions below, and as long as you use
    /// the messages that they return. You can use `std::lock_guard` with the model. Don't add messages while you hold
    /// the lock, because that would cause a deadlock.
    void lock() { messagesMutex.lock(); }
    void unlock() { messagesMutex.unlock(); }
    bool tryLock() { return messagesMutex.try_lock(); }

    int getMessageCount() const
    {
        assert(messagesMutex.isHeldByThisThread());
        return static_cast<int>(messages.size());
    }
    /// Returns the message at this index, where 0 is the newest one. Returns null if the index is outside the list.
    const ConsoleMessage* getMessageAt(int index) const;
    bool hasDialogMessage() const { return getMessageCount() > 0; }
    const ConsoleMessage* getDialogMessage() const { return getMessageAt(0); }
    /// Removes all messages from the list, not only the one that a dialog shows. Doesn't notify listeners.
    void resetDialogMessage() { messages.clear(); }

    virtual void loadFromFile() = 0;
    virtual void saveToFile() = 0;

    /// Reads all settings from the file. If a setting can't be read, it keeps its value, and an error message names it.
    /// If this changes one of the three message levels, all settings are saved, as after any other change of a level.
    void loadFromFile(const ConsoleFile& file);
    /// Writes the settings into the JSON document, but doesn't save the document to disk.
    void saveToFile(ConsoleFile& file) const;

protected:
    /// Opens the log file and deletes its old content.
    ConsoleModel();

    /// Loads the settings. The constructor of the subclass has to call this function.
    void init() { loadFromFile(); }

private:
    void insertMessage(ConsoleMessage message);

    LogFile logFile;
    threading::OwnedMutex messagesMutex;
    std::deque<ConsoleMessage> messages;
};

/// Returns the console of this process, which is a `QvConsoleModel`.
ConsoleModel& getConsoleModelInstance();

} // namespace Sampler
