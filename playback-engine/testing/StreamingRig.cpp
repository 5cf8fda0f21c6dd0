/*
 * Drives the engine's streaming functions directly, under the mixer lock. Files lie in a temporary
 * folder and are read through the ProbeReader, so a test can slow down or block loading. A file
 * must be added before a TestStream opens it, since the stream only looks it up.
 * finishBlockAndWaitForPool() then takes the place of a rendered block.
 */
#include "testing/StreamingRig.h"

#include "mixer/velmo_mixer.h"
#include "streaming/velmo_audio_file_table.h"
#include "streaming/velmo_preloader_threadpool.h"
#include "streaming/velmo_streaming.h"
#include "support/Wait.h"

#include <algorithm>
#include <stdexcept>

namespace test
{

Audio noiseOf(uint32_t frames, unsigned seed)
{
    // Asks for one frame more than needed, so that rounding the seconds can't make the noise too
    // short, and then cuts it to exactly two samples per frame.
    Audio audio = noise({.seconds = (frames + 1) / 48000.0, .channels = 2, .sampleRate = 48000}, seed);
    audio.samples.resize(frames * 2);
    return audio;
}

Samples framesOf(const Audio& audio, uint32_t frame, uint32_t count)
{
    Samples samples(count * audio.channels);
    // For 10 stereo frames, `frame` 8 and `count` 4, this copies 4 of 8 samples and the rest stays
    // 0. If the start is at or after the end, nothing is copied.
    if (const size_t start = size_t{frame} * audio.channels; start < audio.samples.size())
        std::copy_n(&audio.samples[start], std::min(samples.size(), audio.samples.size() - start), samples.begin());
    return samples;
}

// `reader` and `folder` are declared before `mixer`, so they are ready when its settings refer to
// them.
StreamingRig::StreamingRig(const velmo_memory_functions* memory)
    : mixer({.memory = memory, .reader = reader.table(), .basePath = folder.path().c_str()})
{
    const auto note = [](velmo_mixer*, uint32_t code, const char* message, void* user)
    {
        auto* rig = static_cast<StreamingRig*>(user);
        const std::lock_guard lock(rig->mutex);
        rig->received.emplace_back(static_cast<velmo_result>(code), message);
    };
    velmo_register_diagnostics_callback(mixer, note, this);
}

StreamingRig::~StreamingRig()
{
    // A thread that still waits at the gate could never end, and the destruction of the mixer,
    // which follows, would hang.
    reader.openGate();
}

uint32_t StreamingRig::add(const std::string& name)
{
    velmo_result result = velmo_success;
    const uint32_t position =
        velmo_call_locked(mixer, velmo_mixer_find_or_add_audio_file, name.c_str(), &result, nullptr);
    // Throws before the position is used. Positions count from 1, but the index from 0.
    require(result);
    return position - 1;
}

uint32_t StreamingRig::add(const std::string& name, const Audio& audio)
{
    writeWave(folder / name, audio);
    return add(name);
}

void StreamingRig::release(const std::string& name)
{
    // Held over both the lookup and the release, so the index can't become outdated in between.
    const velmo_lock_guard lock(&mixer->mixer_lock);
    velmo_mixer_release_audio_file_reference(mixer, velmo_mixer_find_audio_file(mixer, name.c_str()) - 1);
}

void StreamingRig::finishBlockAndWaitForPool()
{
    velmo_call_locked(mixer, velmo_mixer_finish_streaming_block);
    velmo_preloader_threadpool* pool = mixer->preloader_threadpool;
    // Without a pool there is nothing to wait for. The wait is limited, so a pool that stays busy
    // makes the test fail instead of hang.
    if (pool && !waitUntil([&] { return velmo_preloader_threadpool_is_idle(pool); }))
        throw std::runtime_error("The preloader pool doesn't come to rest.");
}

std::vector<StreamingRig::Report> StreamingRig::reports() const
{
    const std::lock_guard lock(mutex);
    return received;
}

TestStream::TestStream(velmo_mixer* owner, const std::string& name) : mixer(owner)
{
    const velmo_lock_guard lock(&mixer->mixer_lock);
    velmo_audio_stream_open(&stream, mixer, velmo_mixer_find_audio_file(mixer, name.c_str()) - 1);
}

TestStream::~TestStream()
{
    // Closing needs the mixer, so a stream must be destroyed before its mixer.
    const velmo_lock_guard lock(&mixer->mixer_lock);
    velmo_audio_stream_close(&stream);
}

velmo_stream_status TestStream::prepare(uint32_t frame)
{
    const velmo_lock_guard lock(&mixer->mixer_lock);
    return status = velmo_audio_stream_prepare(&stream, frame, &facts);
}

Samples TestStream::read(uint32_t frame, uint32_t count)
{
    // The samples start at 99, far outside the usual range, so those that the read doesn't write
    // can't be mistaken for silence.
    Samples samples(count * mixer->channels, 99.0f);
    const velmo_lock_guard lock(&mixer->mixer_lock);
    status = velmo_audio_stream_read(&stream, frame, count, samples.data());
    return samples;
}

} // namespace test
