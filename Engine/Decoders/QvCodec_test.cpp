#include "Decoders/QvCodec.h"

#include "testing/CountingMemory.h"
#include "testing/PackedSampleWriter.h"
#include "testing/StreamInMemory.h"

#include <gmock/gmock.h>

#include <random>

namespace Sampler
{
namespace
{

using namespace std::string_literals;
using testing::ElementsAre;

constexpr auto qvAudio = velmo_qv_codec_decoder_populate_struct;

/// Returns noise around the value `centre`. The noise is so quiet that the differences between the samples fit into 8
/// bits, even if the samples themselves don't.
std::vector<std::int32_t> quietNoise(std::size_t count, std::int32_t centre)
{
    std::mt19937 random(7);
    std::vector<std::int32_t> samples(count);
    for (std::int32_t& sample : samples)
        sample = centre + static_cast<std::int32_t>(random() % 13) - 6;
    return samples;
}

std::vector<float> asFloats(std::span<const std::int32_t> samples)
{
    return {samples.begin(), samples.end()};
}

/// A file with 2500 stereo frames in three blocks. The blocks are divided into chunks, which use every mode and width
/// of the packed-sample format.
struct MixedFile
{
    std::vector<std::int32_t> samples = quietNoise(5000, -100);
    std::string bytes = test::packSamples(samples, 2, 48000, 1.0f, {.modes = {0, 1, 2, 3, 4}, .widths = {8, 16, 24}});

    std::vector<float> frames(std::size_t first, std::size_t count) const
    {
        return asFloats(std::span(samples).subspan(2 * first, 2 * count));
    }
};

TEST(QvCodec, DecodesAFileWrittenByHand)
{
    test::StreamInMemory stream(qvAudio);
    ASSERT_EQ(stream.open("ZRPSFv0.2"
                          "\x80\xBB\0\0"               // 48000 Hz
                          "\x05\0\0\0"                 // 5 frames
                          "\x01"                       // mono
                          "\0\0\0\x3F"                 // scale 0.5
                          "\x22"                       // chunks of 4 frames (the upper bits are ignored)
                          "\x01\0"                     // one block,
                          "\0\0\0\0\0\0\0\0"           // at frame 0 and offset 0
                          "\x42"                       // first chunk: 8 bits, second-order differences
                          "\0\0\xFF\x02\0\x01\x03\xFC" // -65536, 65538, 3, -4
                          "\x80"                       // second chunk: 16 bits, no differences
                          "\xFE\xFF"s),                // -2
              velmo_success);

    EXPECT_STREQ(stream.table.name, "qv_audio");
    EXPECT_EQ(stream.table.get_sample_rate(stream.instance), 48000u);
    EXPECT_THAT(stream.read(5), ElementsAre(-32768.0f, -32767.0f, -32764.5f, -32764.0f, -1.0f));
}

TEST(QvCodec, DecodesEveryModeAndWidthInPiecesOfAnyLength)
{
    for (const int channels : {1, 2})
        for (const int mode : {0, 1, 2, 3, 4})
            for (const int width : {8, 16, 24})
            {
                SCOPED_TRACE(testing::Message() << channels << " channels, mode " << mode << ", width " << width);
                const auto samples = quietNoise(5003 * channels, mode == 0 ? 0 : -300000);
                const test::Packing packing{{mode}, {width}, 11, 2500};
                test::StreamInMemory stream(qvAudio);
                ASSERT_EQ(stream.open(test::packSamples(samples, channels, 44100, 1.0f, packing)), velmo_success);

                std::vector<float> decoded;
                for (const std::uint32_t frames : {1, 2, 3000, 1997, 3})
                    std::ranges::copy(stream.read(frames), std::back_inserter(decoded));
                EXPECT_TRUE(decoded == asFloats(samples));
            }
}

TEST(QvCodec, SampleValuesWrapAroundOnIntegerOverflow)
{
    std::vector<std::int32_t> ramp;
    for (std::uint32_t i = 0; i < 1000; ++i)
        ramp.push_back(static_cast<std::int32_t>(i * 8000000u));
    test::StreamInMemory stream(qvAudio);
    ASSERT_EQ(stream.open(test::packSamples(ramp, 1, 44100, 1.0f, {.modes = {1}, .chunkSizeLog2 = 31})), velmo_success);
    EXPECT_TRUE(stream.read(1000) == asFloats(ramp));
}

TEST(QvCodec, SeeksAnywhereInAnyOrder)
{
    const MixedFile file;
    test::StreamInMemory stream(qvAudio);
    ASSERT_EQ(stream.open(file.bytes), velmo_success);

    // Seek to the first frames of a chunk, into its middle, to the edges of chunks and blocks, backwards, and to the
    // end.
    for (const std::uint32_t frame : {513, 900, 899, 128, 127, 998, 1000, 2498, 0, 1385, 1999})
    {
        ASSERT_EQ(stream.seek(frame), velmo_success);
        EXPECT_EQ(stream.position(), frame);
        EXPECT_EQ(stream.read(2), file.frames(frame, 2)) << frame;
    }
    EXPECT_EQ(stream.seek(2500), velmo_error_invalidinput);
    EXPECT_EQ(stream.position(), 2001u);
}

TEST(QvCodec, SeekingSkipsWholeChunksWithoutReadingThem)
{
    test::StreamInMemory stream(qvAudio);
    ASSERT_EQ(stream.open(MixedFile().bytes), velmo_success);
    stream.bytes().delivered = 0;
    ASSERT_EQ(stream.seek(7 * 128), velmo_success);
    EXPECT_EQ(stream.bytes().delivered, 8u) << "one byte for each chunk";
}

TEST(QvCodec, ReadingPastTheEndContinuesWithTheFirstFrame)
{
    const MixedFile file;
    test::StreamInMemory stream(qvAudio);
    ASSERT_EQ(stream.open(file.bytes), velmo_success);
    ASSERT_EQ(stream.seek(2499), velmo_success);
    EXPECT_THAT(stream.read(2), ElementsAre(file.samples[4998], file.samples[4999], file.samples[0], file.samples[1]));
}

TEST(QvCodec, AnInvalidHeaderIsRejectedAndTheOpenStreamStaysUsable)
{
    const MixedFile file;
    const std::tuple<const char*, std::size_t, std::string> damages[] = {
        {"magic", 0, "RIFF"},
        {"version", 8, "3"},
        {"rate 0", 9, "\0\0"s},
        {"last block at the frame count", 13, "\xD0\x07"},
        {"no channel", 17, "\0"s},
        {"three channels", 17, "\x03"},
        {"scale not a number", 20, "\xC0\x7F"},
        {"no block", 23, "\0"s},
        {"more blocks than bytes", 23, "\xFF\xFF"},
        {"first block not at 0", 25, "\x01"},
        {"two blocks at one frame", 33, "\xD0\x07"},
    };
    test::CountingMemory memory;
    test::StreamInMemory stream(qvAudio, memory.table());
    ASSERT_EQ(stream.open(file.bytes), velmo_success);

    for (const auto& [what, offset, bytes] : damages)
        EXPECT_EQ(stream.open(std::string(file.bytes).replace(offset, bytes.size(), bytes)), velmo_error_unknownformat)
            << what;
    EXPECT_EQ(stream.read(10), file.frames(0, 10));
}

TEST(QvCodec, AnImpossibleChunkIsAReadingError)
{
    const std::string bytes = test::packSamples(quietNoise(3, 0), 1, 44100, 1.0f) + std::string(20, '\0');
    // An unknown mode, three invalid widths, and a mode that needs more frames than the chunk has.
    for (const int chunkByte : {8 << 3 | 5, 0, 12 << 3, 31 << 3, 8 << 3 | 4})
    {
        test::StreamInMemory stream(qvAudio);
        ASSERT_EQ(stream.open(std::string(bytes).replace(33, 1, 1, static_cast<char>(chunkByte))), velmo_success);
        EXPECT_TRUE(stream.read(3).empty());
        EXPECT_EQ(stream.lastResult, velmo_error_reading) << chunkByte;
        EXPECT_EQ(stream.seek(1), velmo_error_reading) << chunkByte;
    }
}

TEST(QvCodec, TruncatedFilesFailToOpenOrToRead)
{
    const std::string bytes = test::packSamples(quietNoise(200, 0), 2, 44100, 1.0f, {{0, 4}, {8, 16, 24}, 4, 40});
    constexpr std::size_t dataStart = 25 + 3 * 8;
    for (std::size_t size = 0; size < bytes.size(); ++size)
    {
        test::StreamInMemory stream(qvAudio);
        ASSERT_EQ(stream.open(bytes.substr(0, size)), size < dataStart ? velmo_error_unknownformat : velmo_success);
        if (size < dataStart)
            continue;
        stream.read(100);
        EXPECT_EQ(stream.lastResult, velmo_error_reading) << size;
    }
}

TEST(QvCodec, ContinuesAtTheSamePositionAfterAFailedRead)
{
    const MixedFile file;
    test::StreamInMemory stream(qvAudio);
    ASSERT_EQ(stream.open(file.bytes), velmo_success);
    stream.read(256);

    stream.bytes().unreadable = true;
    stream.read(100);
    EXPECT_EQ(stream.lastResult, velmo_error_reading);

    stream.bytes().unreadable = false;
    EXPECT_EQ(stream.read(100), file.frames(256, 100));
}

TEST(QvCodec, LeaksNothingWhenMemoryRunsOut)
{
    const MixedFile file;
    const auto scenario = [&](test::CountingMemory& memory)
    {
        test::StreamInMemory stream(qvAudio, memory.table());
        const bool opened = stream.instance != nullptr && stream.open(file.bytes) == velmo_success;
        EXPECT_NE(opened, memory.hasFailed());
    };
    EXPECT_GT(test::failEachAllocation(scenario), 0u);
}

} // namespace
} // namespace Sampler
