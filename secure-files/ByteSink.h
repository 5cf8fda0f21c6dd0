// The output to which archives and containers are written.
#pragma once

#include <cstddef>
#include <iosfwd>

namespace securefilesystem
{

/// Not thread-safe. Both functions throw `WriteError` if they fail. After a failure, all further calls fail as well.
class ByteSink
{
public:
    virtual ~ByteSink() = default;

    virtual void Write(const void* bytes, std::size_t length) = 0;

    /// Completes the output and flushes it. Can be called several times.
    virtual void Finish() = 0;
};

/// The stream must outlive the sink.
class StreamSink final : public ByteSink
{
public:
    explicit StreamSink(std::ostream& output);

    void Write(const void* bytes, std::size_t length) override;
    void Finish() override;

private:
    template <typename Operation>
    void Attempt(Operation operation);

    std::ostream& stream;
    bool failed = false;
};

} // namespace securefilesystem
