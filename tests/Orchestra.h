// For benchmarks: a large instrument with 2000 stereo files. Each file lasts 8 seconds and has 24 bits per sample.
// There are 20 files for each key.

#pragma once

#include <filesystem>
#include <string>

namespace test
{

/// Each format needs up to 4.6 GB of disk space. The files are written when they are needed for the first time. To keep
/// them, set the environment variable VESK_BENCH_CONTENT to a folder. Otherwise, they are deleted when the process
/// ends.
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
    /// Returns the engine's name for the decoder of this format.
    const char* getDecoderName() const;

    /// Removes the samples from the system's cache, so that they are read from the disk again.
    void evict() const;

private:
    void write() const;
    /// Writes the samples. Returns the key with which they are encrypted, or "none".
    std::string writeSamples() const;
    /// Returns a path relative to `folder`.
    std::string getSampleName(int index) const;

    const Format format;
    const std::filesystem::path folder;
};

} // namespace test
