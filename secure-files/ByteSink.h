// Where the writers of archives and containers put their bytes.
#pragma once

#include <cstddef>
#include <iosfwd>

namespace securefilesystem
{

/// One thread at a time. Both operations throw WriteError, and after one failure they always do.
class ByteSink
{
public:
    virtual ~ByteSink() = default;

    virtual void Write(const void* bytes, std::size_t length) = 0;

    /// Completes the output and flushes it. Harmless the second time.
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
