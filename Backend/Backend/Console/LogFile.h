// The log file. It contains everything that the process logs with Boost.Log, so code that doesn't know this class can
// write to it too.

#pragma once

#include "Backend/Console/ConsoleMessage.h"

#include <memory>
#include <string>

namespace Sampler
{

/// Thread-safe. Records from different threads don't mix.
class LogFile
{
public:
    /// Creates the folder and empties the file. If the file can't be opened, all log records are lost, but no error is
    /// reported.
    explicit LogFile(const std::string& path);
    ~LogFile();

    /// Sets the lowest severity that is written to the log file. This affects everything that the process logs with
    /// Boost.Log. Invalid values are ignored.
    void setLevel(ConsoleMessageSeverity level);
    void setAutoFlush(bool flushEveryRecord);

    /// Writes to the log file only, and doesn't add a message to the console. Records with an invalid severity are
    /// ignored.
    static void write(ConsoleMessageSeverity severity, const std::string& message);

private:
    struct Sink;
    std::unique_ptr<Sink> sink;
};

} // namespace Sampler
