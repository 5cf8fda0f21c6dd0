/*
 * Generates tones and noise as interleaved float samples, and encodes audio as WAVE, FLAC, Ogg
 * FLAC or Ogg Vorbis. The generators take a buffer of the right size from silence() and fill it.
 * WAVE files are put together by hand from byte strings, while the other formats use the encoder
 * libraries. Both FLAC writers share the setup and the final encoding step, but writeFlac() lets
 * the library write the file, whereas the other writers collect all bytes in memory and then call
 * writeFile().
 */
#include "Tones.h"

#include "Files.h"

#include <FLAC/metadata.h>
#include <FLAC/stream_encoder.h>
#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <memory>
#include <numbers>
#include <random>

namespace test
{
namespace
{

Audio silence(const Tone& tone)
{
    // Rounds, because a product such as 0.2 * 44100 may not be exactly 8820.
    const auto frames = static_cast<std::size_t>(std::llround(tone.seconds * tone.sampleRate));
    return {std::vector<float>(frames * tone.channels), tone.channels, tone.sampleRate};
}

// With 16 bits, the scale is 32768. -1.0 becomes -32768, but 1.0 is limited to 32767, because
// 32768 doesn't fit.
std::int32_t quantize(float sample, int bits)
{
    const double scale = 1 << (bits - 1);
    return static_cast<std::int32_t>(std::clamp(std::round(sample * scale), -scale, scale - 1));
}

// Puts the lowest byte first: 44100 is 0xAC44, so 4 bytes give 44 AC 00 00. Negative samples work
// too, because their low bytes stay the same when the value is widened.
std::string littleEndian(std::uint64_t value, int bytes)
{
    std::string text;
    for (int i = 0; i < bytes; ++i)
        text += static_cast<char>(value >> (8 * i));
    return text;
}

// The length doesn't include the padding byte that follows an odd body. A body of 3 bytes gives
// the length 3, but a chunk of 4 + 4 + 3 + 1 = 12 bytes.
std::string riffChunk(const char* id, const std::string& body)
{
    return id + littleEndian(body.size(), 4) + body + std::string(body.size() % 2, '\0');
}

using FlacEncoder = std::unique_ptr<FLAC__StreamEncoder, decltype(&FLAC__stream_encoder_delete)>;

// The encoder accepts these settings only before it is initialized, which is left to the caller.
FlacEncoder makeFlacEncoder(const Audio& audio, int bits)
{
    FlacEncoder encoder(FLAC__stream_encoder_new(), FLAC__stream_encoder_delete);
    FLAC__stream_encoder_set_channels(encoder.get(), audio.channels);
    FLAC__stream_encoder_set_bits_per_sample(encoder.get(), bits);
    FLAC__stream_encoder_set_sample_rate(encoder.get(), audio.sampleRate);
    return encoder;
}

bool finishFlac(FLAC__StreamEncoder& encoder, const Audio& audio, int bits)
{
    std::vector<std::int32_t> samples;
    for (const float sample : audio.samples)
        samples.push_back(quantize(sample, bits));
    // The encoder counts frames, not single values. Finishing must succeed too, because it writes
    // the samples that are still buffered.
    return FLAC__stream_encoder_process_interleaved(&encoder, samples.data(), audio.frames()) &&
           FLAC__stream_encoder_finish(&encoder);
}

// `nextPage` decides what comes out: ogg_stream_flush also returns pages that aren't full, while
// ogg_stream_pageout waits until enough data has collected or the stream ends.
void appendPages(ogg_stream_state& stream, int (*nextPage)(ogg_stream_state*, ogg_page*), std::string& file)
{
    for (ogg_page page; nextPage(&stream, &page) != 0;)
    {
        file.append(page.header, page.header + page.header_len);
        file.append(page.body, page.body + page.body_len);
    }
}

void appendVorbisHeaders(vorbis_dsp_state& encoder, ogg_stream_state& stream, std::string& file)
{
    vorbis_comment comment;
    vorbis_comment_init(&comment);
    ogg_packet headers[3];
    vorbis_analysis_headerout(&encoder, &comment, &headers[0], &headers[1], &headers[2]);
    for (auto& header : headers)
        ogg_stream_packetin(&stream, &header);
    // Flushes, because in Ogg Vorbis the audio must begin on a new page.
    appendPages(stream, ogg_stream_flush, file);
    vorbis_comment_clear(&comment);
}

void appendVorbisAudio(vorbis_dsp_state& encoder, ogg_stream_state& stream, const Audio& audio, std::string& file)
{
    vorbis_block block;
    vorbis_block_init(&encoder, &block);
    std::size_t position = 0;
    // The -1 only lets the loop start; it is replaced before it could be added. 2500 frames are
    // written as 1024, 1024, 452 and 0.
    for (int count = -1; count != 0; position += count) // Writing 0 frames ends the stream.
    {
        count = static_cast<int>(std::min<std::size_t>(1024, audio.frames() - position));
        float** planes = vorbis_analysis_buffer(&encoder, 1024);
        // Separates the channels. In stereo, i = 5 goes to channel 5 % 2 = 1, frame 5 / 2 = 2.
        for (int i = 0; i < count * audio.channels; ++i)
            planes[i % audio.channels][i / audio.channels] = audio.samples[position * audio.channels + i];
        vorbis_analysis_wrote(&encoder, count);

        while (vorbis_analysis_blockout(&encoder, &block) == 1)
        {
            ogg_packet packet;
            vorbis_analysis(&block, &packet);
            ogg_stream_packetin(&stream, &packet);
            appendPages(stream, ogg_stream_pageout, file);
        }
    }
    vorbis_block_clear(&block);
}

} // namespace

Audio sine(const Tone& tone)
{
    auto audio = silence(tone);
    const double step = 2 * std::numbers::pi * tone.frequency / tone.sampleRate;
    // Calculates the angle from the frame number instead of adding up steps, so rounding errors
    // don't grow. All channels get the same value.
    for (std::size_t frame = 0; frame < audio.frames(); ++frame)
        std::fill_n(&audio.samples[frame * tone.channels], tone.channels,
                    static_cast<float>(tone.amplitude * std::sin(tone.phase + step * frame)));
    return audio;
}

Audio noise(const Tone& tone, unsigned seed)
{
    auto audio = silence(tone);
    // The fixed seed makes the noise repeatable. Each channel gets its own random values.
    std::mt19937 random(seed);
    std::uniform_real_distribution<float> level(-tone.amplitude, tone.amplitude);
    std::ranges::generate(audio.samples, [&] { return level(random); });
    return audio;
}

double frequencyOfKey(double key)
{
    // Key 69 is 440 Hz, and 12 keys are an octave: key 81 gives 880 Hz, key 60 about 261.63 Hz.
    return 440.0 * std::exp2((key - 69) / 12);
}

std::vector<float> channelOf(std::span<const float> interleaved, int channel, int channels)
{
    std::vector<float> samples;
    for (std::size_t i = channel; i < interleaved.size(); i += channels)
        samples.push_back(interleaved[i]);
    return samples;
}

void writeWave(const std::filesystem::path& path, const Audio& audio, int bits)
{
    // 32 bits means float samples (format 3), other sizes mean integers (format 1). For 16-bit
    // stereo, a frame has 2 * 16 / 8 = 4 bytes.
    const bool isFloat = bits == 32;
    const int frameBytes = audio.channels * bits / 8;
    const auto format = littleEndian(isFloat ? 3 : 1, 2) + littleEndian(audio.channels, 2) +
                        littleEndian(audio.sampleRate, 4) + littleEndian(audio.sampleRate * frameBytes, 4) +
                        littleEndian(frameBytes, 2) + littleEndian(bits, 2);
    std::string data;
    for (const float sample : audio.samples)
        data += littleEndian(isFloat ? std::bit_cast<std::int32_t>(sample) : quantize(sample, bits), bits / 8);
    writeFile(path, riffChunk("RIFF", "WAVE" + riffChunk("fmt ", format) + riffChunk("data", data)));
}

void writeFlac(const std::filesystem::path& path, const Audio& audio, int bits, bool withSeekTable)
{
    // The encoder doesn't take ownership of the table. It is declared before the encoder, so it is
    // destroyed after it.
    const std::unique_ptr<FLAC__StreamMetadata, decltype(&FLAC__metadata_object_delete)> seekTable(
        FLAC__metadata_object_new(FLAC__METADATA_TYPE_SEEKTABLE), FLAC__metadata_object_delete);
    const auto encoder = makeFlacEncoder(audio, bits);
    FLAC__stream_encoder_set_total_samples_estimate(encoder.get(), audio.frames());
    if (auto* table = seekTable.get(); withSeekTable)
    {
        // Adds a seek point every 16384 frames. For 40000 frames, these are 0, 16384 and 32768.
        FLAC__metadata_object_seektable_template_append_spaced_points_by_samples(table, 16384, audio.frames());
        FLAC__stream_encoder_set_metadata(encoder.get(), &table, 1);
    }

    std::filesystem::create_directories(path.parent_path());
    if (FLAC__stream_encoder_init_file(encoder.get(), path.c_str(), nullptr, nullptr) != 0 ||
        !finishFlac(*encoder, audio, bits))
        throw std::runtime_error("Cannot write " + path.string());
}

void writeOggFlac(const std::filesystem::path& path, const Audio& audio, bool tellsLength)
{
    constexpr int bits = 24;
    const auto encoder = makeFlacEncoder(audio, bits);
    // The encoder gets no seek callback below, so it can't go back to fill in the length. Without
    // this call, the file doesn't tell it.
    if (tellsLength)
        FLAC__stream_encoder_set_total_samples_estimate(encoder.get(), audio.frames());

    std::string file;
    const auto append = [](const FLAC__StreamEncoder*, const FLAC__byte* bytes, std::size_t size, std::uint32_t,
                           std::uint32_t, void* target)
    {
        static_cast<std::string*>(target)->append(bytes, bytes + size);
        return FLAC__STREAM_ENCODER_WRITE_STATUS_OK;
    };
    if (FLAC__stream_encoder_init_ogg_stream(encoder.get(), nullptr, append, nullptr, nullptr, nullptr, &file) != 0 ||
        !finishFlac(*encoder, audio, bits))
        throw std::runtime_error("Cannot encode " + path.string());
    writeFile(path, file);
}

void writeVorbis(const std::filesystem::path& path, const Audio& audio)
{
    vorbis_info info;
    vorbis_info_init(&info);
    if (vorbis_encode_init_vbr(&info, audio.channels, audio.sampleRate, 0.8f) != 0)
        throw std::runtime_error("Vorbis cannot encode " + path.string());
    vorbis_dsp_state encoder;
    vorbis_analysis_init(&encoder, &info);
    ogg_stream_state stream;
    ogg_stream_init(&stream, 1);

    std::string file;
    appendVorbisHeaders(encoder, stream, file);
    appendVorbisAudio(encoder, stream, audio, file);

    // The encoder refers to `info`, so `info` is cleared after it.
    ogg_stream_clear(&stream);
    vorbis_dsp_clear(&encoder);
    vorbis_info_clear(&info);
    writeFile(path, file);
}

} // namespace test
