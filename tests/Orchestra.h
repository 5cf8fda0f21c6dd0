// For benchmarks: an instrument of 2,000 stereo files of 8 s and 24 bits, 20 to a key.

#pragma once

#include <filesystem>
#include <string>

namespace test
{

/// The files take up to 4.6 GB for each format. They are written on first use into the folder that the environment
/// variable VESK_BENCH_CONTENT names, and kept there; without it, into one that goes with the process.
class Orchestra
{
public:
    enum class Format
    {
        wave,
        sealedFlac,
        vorbis
    };

    static constexpr int fileCount = 2000;
    static constexpr int filesPerKey = 20;
    static constexpr int lowestKey = 27;
    static constexpr int sampleRate = 48000;
    static constexpr int sampleSeconds = 8;

    explicit Orchestra(Format format);

    std::string getMicPositionPath() const;
    std::string getSamplePath(int index) const;
    /// As the engine lists it.
    const char* getDecoderName() const;

    /// Has the system forget what it has cached of the samples.
    void evict() const;

private:
    void write() const;
    /// Answers the key that opens the samples.
    std::string writeSamples() const;
    /// Seen from `folder`.
    std::string getSampleName(int index) const;

    const Format format;
    const std::filesystem::path folder;
};

} // namespace test
