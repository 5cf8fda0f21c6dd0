#include "Backend/Console/LogFile.h"

#include "Backend/Strings/StringUtils.h"

#include <boost/log/core.hpp>
#include <boost/log/expressions/message.hpp>
#include <boost/log/sinks/sync_frontend.hpp>
#include <boost/log/sinks/text_ostream_backend.hpp>
#include <boost/log/trivial.hpp>
#include <boost/make_shared.hpp>

#include <filesystem>
#include <fstream>

namespace Sampler
{
namespace
{

namespace logging = boost::log;
using Level = logging::trivial::severity_level;

bool isSeverity(ConsoleMessageSeverity severity)
{
    return severity >= ConsoleMessageSeverity::TRACE && severity <= ConsoleMessageSeverity::FATAL;
}

void formatRecord(const logging::record_view& record, logging::formatting_ostream& stream)
{
    stream << StringUtils::getTimeStamp("%Y-%m-%d %H:%M:%S") << " : <" << record[logging::trivial::severity] << "> "
           << record[logging::expressions::smessage];
}

boost::shared_ptr<std::ofstream> openAndTruncate(const std::filesystem::path& path)
{
    std::error_code ignored;
    std::filesystem::create_directories(path.parent_path(), ignored);
    std::filesystem::resize_file(path, 0, ignored);

    // Open the file in append mode. If another process empties the file, the next log entry is then written at the new
    // end of the file, and not at the old position.
    return boost::make_shared<std::ofstream>(path, std::ios::app);
}

/// Writes to the log file. If the disk is full, some records are lost, but logging continues when there is space again.
class Backend : public logging::sinks::text_ostream_backend
{
public:
    explicit Backend(const std::string& path) : file(openAndTruncate(path)) { add_stream(file); }

    /// Boost.Log locks this object before each call, so this function is thread-safe. If writing has failed once, the
    /// stream refuses to write anything else until clear() is called.
    void consume(const logging::record_view& record, const string_type& text)
    {
        file->clear();
        basic_text_ostream_backend::consume(record, text);
    }

private:
    const boost::shared_ptr<std::ofstream> file;
};

} // namespace

struct LogFile::Sink
{
    using Frontend = logging::sinks::synchronous_sink<Backend>;

    explicit Sink(const std::string& path) : frontend(boost::make_shared<Frontend>(boost::make_shared<Backend>(path)))
    {
    }

    logging::core_ptr core = logging::core::get();
    boost::shared_ptr<Frontend> frontend;
};

LogFile::LogFile(const std::string& path) : sink(std::make_unique<Sink>(path))
{
    // The console is a static object, and its constructor calls this one. If Boost's logger is created before the
    // console is complete, it is destroyed after the console. So the console can still log its last messages.
    logging::trivial::logger::get();

    sink->frontend->set_formatter(&formatRecord);
    sink->core->add_sink(sink->frontend);
}

LogFile::~LogFile()
{
    sink->core->remove_sink(sink->frontend);
}

void LogFile::setLevel(ConsoleMessageSeverity level)
{
    if (isSeverity(level))
        sink->core->set_filter([least = static_cast<Level>(level)](const logging::attribute_value_set& attributes)
                               { return attributes[logging::trivial::severity] >= least; });
}

void LogFile::setAutoFlush(bool flushEveryRecord)
{
    sink->frontend->locked_backend()->auto_flush(flushEveryRecord);
}

void LogFile::write(ConsoleMessageSeverity severity, const std::string& message)
{
    if (isSeverity(severity))
    {
        BOOST_LOG_SEV(logging::trivial::logger::get(), static_cast<Level>(severity)) << message;
    }
}

} // namespace Sampler
