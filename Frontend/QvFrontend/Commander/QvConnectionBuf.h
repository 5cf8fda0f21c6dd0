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

/// Written text is collected, and sent at the next flush with CR LF at the end of each line. Reading and flushing can
/// wait for the other end of the connection. To wake a waiting thread, shut down the socket. Not thread-safe.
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
