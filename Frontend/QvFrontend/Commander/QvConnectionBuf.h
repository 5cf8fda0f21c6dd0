// A connected socket as a stream buffer.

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

/// What is written leaves in one piece at the next flush, with every line ended by CR LF. Reading and flushing block
/// until the socket is shut down. One thread at a time.
class QvConnectionBuf : public std::streambuf
{
public:
    /// The socket outlives the buffer.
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
