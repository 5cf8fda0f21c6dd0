// The time stretcher of a voice. It makes the sample longer or shorter, so that the sample follows the host's tempo at
// any pitch.
//
// The application provides the functions that do the actual work (see `velmo_time_stretcher`). Only they may allocate
// memory, and they use the mixer's memory pool for this. The caller must hold the mixer lock.
#pragma once

#include "velmo.h"

#include <cstdint>

struct velmo_sfz_playhead;
struct velmo_sfz_workspace;

/// The stretcher always produces this many frames at once. So the result doesn't depend on the host's block size.
inline constexpr uint32_t velmo_sfz_stretcher_frames = 256;

/// In live playback, a new stretcher is usually ready after this time. So voices are prepared this long before they
/// start.
inline constexpr double velmo_sfz_stretcher_lead_seconds = 0.05;

enum class velmo_sfz_stretcher_stage : uint8_t
{
    running,
    // In live playback, a new stretcher goes through these two stages before it runs. Its first frames take much longer
    // than all others, so another thread calculates them.
    awaiting_instance,
    priming
};

struct velmo_sfz_stretcher
{
    velmo_time_stretcher table;
    const velmo_memory_functions* memory;
    void* instance; ///< The object that was created by the functions in `table`. Owned.
    velmo_sfz_stretcher_stage stage;
    uint8_t channels;
    uint32_t sample_rate;
    float quality;

    float stretch; ///< How many times longer the sample must become, because of the tempo.
    /// How many times faster the playhead reads the sample, to change its pitch. The stretcher makes the result longer
    /// by the same factor, so that the pitch doesn't change the duration.
    float speed;
    float applied_stretch; ///< The factor that `instance` is using now, or 0 if it hasn't produced any frames yet.
    bool has_stretched;    ///< False as long as the sample passes through unchanged.

    /// How many frames too early the output will be, compared with the beat. Negative if it will be too late. This
    /// happens when the tempo changes, because some frames were already calculated for the old tempo.
    float frames_early;

    /// How many frames to produce the next time. After that, it is `velmo_sfz_stretcher_frames` again.
    uint32_t next_frames;
    uint32_t made;
    uint32_t taken;
    float frames[2 * velmo_sfz_stretcher_frames];
};

/// Copies the functions in `table`, and uses them to create a time stretcher for the mixer's sample rate. In live
/// playback, velmo_sfz_stretcher_prepare creates it later if `table` contains `take_instance`, `start_processing` and
/// `finish_processing`. `quality` is 0 to 1.
///
/// Errors: forbidden (more channels than the functions support), effecterror (the time stretcher can't be created).
[[nodiscard]] velmo_result velmo_sfz_stretcher_initialize(velmo_sfz_stretcher* stretcher,
                                                          const velmo_time_stretcher* table, velmo_mixer* mixer,
                                                          uint8_t channels, float quality);
/// Can also be called if the initialisation has failed.
void velmo_sfz_stretcher_destroy(velmo_sfz_stretcher* stretcher);

/// If `stretch` is 2, the sample takes twice as long. If `speed` is 2, the playhead reads the sample twice as fast, and
/// the sample sounds an octave higher. The stretcher compensates for the faster reading, so `speed` doesn't change the
/// duration.
void velmo_sfz_stretcher_set_factors(velmo_sfz_stretcher* stretcher, float stretch, float speed);

/// Prepares the first frames. Set the factors before the first call. Then call this in every block until it returns
/// true. After that, you can call velmo_sfz_stretcher_read.
[[nodiscard]] bool velmo_sfz_stretcher_prepare(velmo_sfz_stretcher* stretcher, velmo_sfz_playhead* playhead,
                                               velmo_sfz_workspace* workspace);

/// Writes `frames` frames to `stereo`, or fewer at the end of the sample. Returns the number of frames. The stretcher
/// must have two channels.
uint32_t velmo_sfz_stretcher_read(velmo_sfz_stretcher* stretcher, velmo_sfz_playhead* playhead,
                                  velmo_sfz_workspace* workspace, float* stereo, uint32_t frames);
