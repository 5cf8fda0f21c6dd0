// A mixer whose audio files lie in a folder of their own, and streams on them, for testing without the SFZ player.
#pragma once

#include "streaming/velmo_audio_stream.h"
#include "support/Files.h"
#include "support/Tones.h"
#include "testing/ProbeReader.h"
#include "testing/TestMixer.h"

#include <utility>

namespace test
{

using Samples = std::vector<float>;

/// Stereo noise of that many frames.
Audio noiseOf(uint32_t frames, unsigned seed = 1);
/// Frames of a signal, with zeros beyond its end.
Samples framesOf(const Audio& audio, uint32_t frame, uint32_t count);

class StreamingRig
{
public:
    using Report = std::pair<velmo_result, std::string>;

    explicit StreamingRig(const velmo_memory_functions* memory = nullptr);
    ~StreamingRig();

    operator velmo_mixer*() const { return mixer; }

    /// Counts a reference to the file of that name in `folder`, which needn't exist, and returns its index.
    uint32_t add(const std::string& name);
    /// The same, after writing it as a Wave file.
    uint32_t add(const std::string& name, const Audio& audio);
    void release(const std::string& name);

    /// Ends a block as a render does, and waits until the preloader pool has dealt with it.
    void finishBlockAndSettle();

    /// What the diagnostics callback was told.
    std::vector<Report> reports() const;

    TempDir folder;
    ProbeReader reader;

private:
    mutable std::mutex mutex;
    std::vector<Report> received;

public:
    TestMixer mixer; ///< Last, so that its workers end before what they use.
};

/// An open stream. It takes the mixer lock for every call.
class TestStream
{
public:
    TestStream(velmo_mixer* mixer, const std::string& name);
    ~TestStream();
    TestStream(const TestStream&) = delete;
    TestStream& operator=(const TestStream&) = delete;

    velmo_stream_status prepare(uint32_t frame);
    /// Sets `status`.
    Samples read(uint32_t frame, uint32_t count);

    velmo_audio_stream stream;
    velmo_audio_facts facts;
    velmo_stream_status status = velmo_stream_status::missing;

private:
    velmo_mixer* mixer;
};

} // namespace test
