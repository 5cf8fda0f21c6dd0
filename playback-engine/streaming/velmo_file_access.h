// Reading and decoding one audio file. Any thread that may wait for the disk; the byte cache is configured.
#pragma once

#include "runtime/velmo_vector.h"
#include "velmo_result.h"

struct velmo_audio_file;
struct velmo_decoder_context;
struct velmo_work_permits;

inline constexpr const char* velmo_audio_file_open_failure = "Failed to open audio file ";
inline constexpr const char* velmo_audio_file_read_failure = "Failed to read audio file ";

/// Holds the file's mutex until the end of the scope. A failure is reported only after that, since the diagnostics
/// callback may take the mixer lock.
struct velmo_file_access
{
    explicit velmo_file_access(velmo_audio_file* accessed_file, velmo_work_permits* worker_permits = nullptr);
    ~velmo_file_access();
    velmo_file_access(const velmo_file_access&) = delete;
    velmo_file_access& operator=(const velmo_file_access&) = delete;

    velmo_audio_file* file;
    velmo_work_permits* permits;
    bool preloads_byte_pages = false;         ///< Set it before anything is decoded.
    velmo_decoder_context* context = nullptr; ///< Opened when it is first needed.
    velmo_result failure = velmo_success;
    const char* failure_prefix = nullptr;
    bool is_late = false; ///< It has failed only because the drive hasn't answered yet.
};

/// Notes a failure for the diagnostics callback and returns its code.
velmo_result velmo_file_access_fail(velmo_file_access* access, velmo_result code, const char* prefix);

/// Makes sure that the file's facts are known. Errors: those of `velmo_mixer_open_decoder`.
[[nodiscard]] velmo_result velmo_file_access_find_facts(velmo_file_access* access);
/// The same, and that it has its page entries. The sample cache is configured.
[[nodiscard]] velmo_result velmo_file_access_create_pages(velmo_file_access* access);

/// Decodes into the mixer's channel count; frames beyond the end are zeros.
[[nodiscard]] velmo_result velmo_file_access_decode(velmo_file_access* access, uint64_t frame, uint64_t frame_count,
                                                    float* samples);

/// Brings up to `page_count` absent pages from `first_page` on into the sample cache, all at once. What cannot be read
/// is marked in the file's `first_bad_page`. False when the drive hasn't answered a thread in a hurry: nothing is
/// marked, and the next try may succeed.
bool velmo_audio_file_fetch(velmo_audio_file* file, uint32_t first_page, uint32_t page_count,
                            velmo_vector<float>* scratch, velmo_work_permits* permits);
