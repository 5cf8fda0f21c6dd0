// An audio file opened with the decoder that accepts it, and the shelf on which such decoders wait between two reads.
// Any thread that may wait for the disk.
#pragma once

#include "dsp/velmo_channel_converter.h"
#include "streaming/velmo_audio_stream.h"
#include "streaming/velmo_cache_reader.h"

struct velmo_decoder_context
{
    velmo_cache_reader reader;
    velmo_decoder decoder;
    void* decoder_instance;
    velmo_audio_facts facts;
    velmo_channel_converter converter;
};

/// Offers the file to the decoders, the newest first. The caller holds the file's mutex. Errors: nodecoders,
/// filenotfound, invalidinput, unknownformat, invalidformat, unsupportedchannelmapping, reading, outofmemory.
[[nodiscard]] velmo_result velmo_mixer_open_decoder(velmo_audio_file* file, velmo_work_permits* permits,
                                                    bool preloads_pages, velmo_decoder_context** context);
/// Doesn't touch the file, which may be gone. Null is harmless.
void velmo_mixer_close_decoder(velmo_mixer* mixer, velmo_decoder_context* context);

/// The decoder that was left for the file, or null. The caller holds the file's mutex.
[[nodiscard]] velmo_decoder_context* velmo_mixer_take_idle_decoder(velmo_audio_file* file);
/// Keeps the decoder for the file's next pages while a voice plays it; otherwise closes it.
void velmo_mixer_leave_idle_decoder(velmo_mixer* mixer, velmo_decoder_context* context);
/// Closes the idle decoders of the files that no voice plays any more.
void velmo_mixer_close_unused_decoders(velmo_mixer* mixer);
