#include "ByteSink.h"

#include "SecureFileErrors.h"

#include <ostream>

namespace securefilesystem
{

StreamSink::StreamSink(std::ostream& output) : stream(output) {}

template <typename Operation>
void StreamSink::Attempt(Operation operation)
{
    try
    {
        if (!failed)
            operation();
    }
    catch (const std::exception&)
    {
        // Some streams throw exceptions. Ignore them, because the state of the stream is checked below.
    }
    failed = failed || stream.fail();
    if (failed)
        throw WriteError("The file can't be written. Is the disk full?");
}

void StreamSink::Write(const void* bytes, std::size_t length)
{
    Attempt([&] { stream.write(static_cast<const char*>(bytes), static_cast<std::streamsize>(length)); });
}

void StreamSink::Finish()
{
    Attempt([&] { stream.flush(); });
}

} // namespace securefilesystem
