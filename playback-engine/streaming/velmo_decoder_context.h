// Opens audio files with a decoder, for example with the Wave decoder. While a voice plays a file, the decoder stays
// open. Between two reads, it is in the sample store's list of idle decoders.
//
// The functions in this file may wait for the disk. So don't call them on the audio thread during live playback.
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

/// Opens the file with the first decoder that accepts it, beginning with the decoder that was registered last. The
/// caller must hold the `mutex` of the file. Errors: nodecoders, filenotfound, invalidinput, unknownformat,
/// invalidformat, unsupportedchannelmapping, reading, outofmemory.
[[nodiscard]] velmo_result velmo_mixer_open_decoder(velmo_audio_file* file, velmo_work_permits* permits,
                                                    bool preloads_pages, velmo_decoder_context** context);
/// Closes the decoder and frees `context`, which may be null. You can call this even if the `velmo_audio_file` has
/// already been destroyed.
void velmo_mixer_close_decoder(velmo_mixer* mixer, velmo_decoder_context* context);

/// Removes the decoder of this file from the list of idle decoders, and returns it. Returns null if there is none. The
/// caller must hold the `mutex` of the file.
[[nodiscard]] velmo_decoder_context* velmo_mixer_take_idle_decoder(velmo_audio_file* file);
/// Call this after reading. If a voice is playing the file, adds the decoder to the list of idle decoders, so that it
/// stays open for the next read. Otherwise closes the decoder.
void velmo_mixer_leave_idle_decoder(velmo_mixer* mixer, velmo_decoder_context* context);
/// Closes the decoders of all files that no voice is playing any more.
void velmo_mixer_close_unused_decoders(velmo_mixer* mixer);
