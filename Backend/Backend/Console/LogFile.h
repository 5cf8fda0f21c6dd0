// The log file. It takes the records of Boost.Log's core, so the layers below the backend reach it too.

#pragma once

#include "Backend/Console/ConsoleMessage.h"

#include <memory>
#include <string>

namespace Sampler
{

/// Any thread may call; the records of different threads never mix.
class LogFile
{
public:
    /// Creates the folder and empties the file. Where that fails, records are dropped silently.
    explicit LogFile(const std::string& path);
    ~LogFile();

    /// Holds for all records of the process. A value that is no severity changes nothing.
    void setLevel(ConsoleMessageSeverity level);
    void setAutoFlush(bool flushEveryRecord);

    /// One record, past the console's list and dialog. A value that is no severity writes nothing.
    static void write(ConsoleMessageSeverity severity, const std::string& message);

private:
    struct Sink;
    std::unique_ptr<Sink> sink;
};

} // namespace Sampler
