// A stream buffer for reading from a connected socket and writing to it.

#pragma once

#include <array>
#include <streambuf>
#include <string>

namespace juce
{
class StreamingSocket;
}

namespace Sampler
{

/// Written text is collected, and sent at the next flush with CR LF at the end of each line. Reading blocks until the
/// other end of the connection has sent something, and flushing can block until it has received enough. To wake a
/// blocked thread, shut down the socket. Not thread-safe.
class QvConnectionBuf : public std::streambuf
{
public:
    /// The socket must outlive the buffer.
    explicit QvConnectionBuf(juce::StreamingSocket& connection) : socket(connection) {}

private:
    int underflow() override;
    int overflow(int character) override;
    int sync() override;

    juce::StreamingSocket& socket;
    std::array<char, 4096> received{};
    std::string unsent;
};

} // namespace Sampler
