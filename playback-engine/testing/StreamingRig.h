// Helps to test streaming without the SFZ player. Contains a mixer, a folder for its audio files, and streams that read
// them.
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

/// Returns stereo noise with this number of frames.
Audio noiseOf(uint32_t frames, unsigned seed = 1);
/// Returns `count` frames of the audio, beginning with `frame`. Frames after the end are filled with zeros.
Samples framesOf(const Audio& audio, uint32_t frame, uint32_t count);

class StreamingRig
{
public:
    using Report = std::pair<velmo_result, std::string>;

    explicit StreamingRig(const velmo_memory_functions* memory = nullptr);
    ~StreamingRig();

    operator velmo_mixer*() const { return mixer; }

    /// Returns the index of an audio file in the mixer's list. Adds the file to the list if necessary, and adds a
    /// reference to it. `name` is the path of the file within `folder`. The file needn't exist.
    uint32_t add(const std::string& name);
    /// Writes the audio to a Wave file, and then adds this file like the function above.
    uint32_t add(const std::string& name, const Audio& audio);
    void release(const std::string& name);

    /// Tells the preloader pool that a block has ended, as the mixer does after each rendered block. Then waits until
    /// the pool has no more work.
    void finishBlockAndWaitForPool();

    /// Returns the messages that the diagnostics callback has received.
    std::vector<Report> reports() const;

    TempDir folder;
    ProbeReader reader;

private:
    mutable std::mutex mutex;
    std::vector<Report> received;

public:
    TestMixer mixer; ///< The last member, so that its worker threads end before the other members are destroyed.
};

/// An open stream. All functions take the mixer lock.
class TestStream
{
public:
    TestStream(velmo_mixer* mixer, const std::string& name);
    ~TestStream();
    TestStream(const TestStream&) = delete;
    TestStream& operator=(const TestStream&) = delete;

    velmo_stream_status prepare(uint32_t frame);
    /// Also sets `status`.
    Samples read(uint32_t frame, uint32_t count);

    velmo_audio_stream stream;
    velmo_audio_facts facts;
    velmo_stream_status status = velmo_stream_status::missing;

private:
    velmo_mixer* mixer;
};

} // namespace test
