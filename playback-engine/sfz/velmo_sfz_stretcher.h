// The time stretcher of one voice: it stands between the playhead and the rest of the voice, and gives the sample the
// host's tempo at any pitch. Used under the mixer lock. Only an instance may allocate, and is given the mixer's memory
// pool for that.
#pragma once

#include "velmo.h"

#include <cstdint>

struct velmo_sfz_playhead;
struct velmo_sfz_workspace;

/// The stretcher is asked for this many frames, so that what it makes doesn't depend on the host's blocks.
inline constexpr uint32_t velmo_sfz_stretcher_frames = 256;

/// Live, a stretcher is rarely ready later than this after it was asked for.
inline constexpr double velmo_sfz_stretcher_lead_seconds = 0.05;

enum class velmo_sfz_stretcher_stage : uint8_t
{
    running,
    // The first frames take several times as long as any others, so live they are made on another thread.
    awaiting_instance,
    priming
};

struct velmo_sfz_stretcher
{
    velmo_time_stretcher table;
    const velmo_memory_functions* memory;
    void* instance; ///< Owned.
    velmo_sfz_stretcher_stage stage;
    uint8_t channels;
    uint32_t sample_rate;
    float quality;

    float stretch;         ///< What the tempo asks for.
    float speed;           ///< How much faster the sample is read for its pitch, which is undone here.
    float applied_stretch; ///< What the instance does now; 0 before the first frames.
    bool has_stretched;    ///< Until then the recording passes through.

    /// How far the output will be before the beat: it's made ahead, and at each change it still has the tempo before.
    float frames_early;

    uint32_t next_frames; ///< What it is asked for next, and only then.
    uint32_t made;
    uint32_t taken;
    float frames[2 * velmo_sfz_stretcher_frames];
};

/// Copies the table and creates an instance for the mixer's sample rate; live, if the table allows it, that is left to
/// `velmo_sfz_stretcher_prepare`. `quality` is 0 to 1.
/// Errors: forbidden (more channels than the table takes), effecterror (no instance).
[[nodiscard]] velmo_result velmo_sfz_stretcher_initialize(velmo_sfz_stretcher* stretcher,
                                                          const velmo_time_stretcher* table, velmo_mixer* mixer,
                                                          uint8_t channels, float quality);
/// Harmless after a failed initialisation.
void velmo_sfz_stretcher_destroy(velmo_sfz_stretcher* stretcher);

/// A `stretch` of 2 takes twice as long; a `speed` of 2 is that of a sample that is read an octave higher.
void velmo_sfz_stretcher_set_factors(velmo_sfz_stretcher* stretcher, float stretch, float speed);

/// Whether it can be read. Until then, call it in every block, with the first factors set.
[[nodiscard]] bool velmo_sfz_stretcher_prepare(velmo_sfz_stretcher* stretcher, velmo_sfz_playhead* playhead,
                                               velmo_sfz_workspace* workspace);

/// For a stereo instance: writes `frames` frames, or fewer once sample and stretcher have run out.
uint32_t velmo_sfz_stretcher_read(velmo_sfz_stretcher* stretcher, velmo_sfz_playhead* playhead,
                                  velmo_sfz_workspace* workspace, float* stereo, uint32_t frames);
