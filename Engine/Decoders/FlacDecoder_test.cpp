#include "Decoders/FlacDecoder.h"

#include "support/AllocationCounter.h"
#include "support/Files.h"
#include "support/Measure.h"
#include "testing/StreamInMemory.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Sampler
{
namespace
{

using namespace std::string_literals;

constexpr auto flac = velmo_flac_decoder_populate_struct;
constexpr double step24 = 1.0 / (1 << 23);

/// A file with 20000 stereo frames, which libFLAC writes as five blocks.
struct NoiseFile
{
    test::Audio audio = test::noise({.seconds = 2.5, .channels = 2, .sampleRate = 8000});
    std::string bytes = test::encodeFlac(audio);

    /// Returns true if the file contains these samples, beginning at this frame.
    bool hasAt(std::size_t frame, const std::vector<float>& samples) const
    {
        return test::largestDifference(samples, std::span(audio.samples).subspan(2 * frame, samples.size())) <= step24;
    }
};

TEST(FlacDecoder, DecodesEachBitDepthEvenIfReadsDoNotMatchTheBlocks)
{
    for (const int channels : {1, 2})
        for (const int bits : {16, 24})
        {
            const test::Audio audio = test::noise({.seconds = 0.25, .channels = channels, .sampleRate = 48000});
            test::StreamInMemory stream(flac);
            ASSERT_EQ(stream.open(test::encodeFlac(audio, bits)), velmo_success);
            EXPECT_EQ(stream.length(), 12000u);
            EXPECT_EQ(stream.table.get_sample_rate(stream.instance), 48000u);

            std::vector<float> decoded;
            for (const std::uint32_t frames : {1, 4095, 100, 5000, 9000})
                std::ranges::copy(stream.read(frames), std::back_inserter(decoded));
            EXPECT_EQ(stream.lastResult, velmo_success) << "a short last read";
            EXPECT_LE(test::largestDifference(decoded, audio.samples), std::ldexp(1.0, 1 - bits));

            EXPECT_TRUE(stream.read(1).empty());
            EXPECT_EQ(stream.lastResult, velmo_error_reading);
        }
}

TEST(FlacDecoder, SeeksAnywhereInAnyOrder)
{
    const NoiseFile file;
    test::StreamInMemory stream(flac);
    ASSERT_EQ(stream.open(file.bytes), velmo_success);

    for (const std::uint32_t frame : {5000, 5100, 4999, 8192, 4090, 19990, 0, 16380})
    {
        ASSERT_EQ(stream.seek(frame), velmo_success);
        const std::vector<float> samples = stream.read(10);
        EXPECT_TRUE(samples.size() == 20 && file.hasAt(frame, samples)) << frame;
        EXPECT_EQ(stream.position(), frame + 10);
    }
    EXPECT_EQ(stream.seek(19999), velmo_success);
    EXPECT_EQ(stream.seek(20000), velmo_error_invalidinput);
}

TEST(FlacDecoder, FilesLongerThanASecondNeedSeekPoints)
{
    test::Audio audio = test::sine({.seconds = 1.0, .sampleRate = 8000});
    test::StreamInMemory stream(flac);
    EXPECT_EQ(stream.open(test::encodeFlac(audio, 16, false)), velmo_success);

    audio.samples.push_back(0.0f);
    EXPECT_EQ(stream.open(test::encodeFlac(audio, 16, true)), velmo_success);
    EXPECT_EQ(stream.open(test::encodeFlac(audio, 16, false)), velmo_error_invalidformat);
}

TEST(FlacDecoder, RejectsOtherFileFormatsAfterAFewBytes)
{
    const std::string rest(100000, '\x55');
    test::StreamInMemory stream(flac);
    for (const std::string& bytes : {"RIFF" + rest, "ZRPSFv0.2" + rest, "ID3\x04\0\0\0\0\0\x10"s + rest, "fL"s,
                                     "OggS"s + std::string(23, '\1') + rest})
    {
        EXPECT_EQ(stream.open(bytes), velmo_error_unknownformat);
        EXPECT_LT(stream.bytes().delivered, 64u);
    }
    EXPECT_EQ(stream.table.open(stream.instance, nullptr, nullptr), velmo_error_unknown);
}

TEST(FlacDecoder, DeclinesAStreamOfUnknownLength)
{
    constexpr std::size_t lengthOffset = 22;
    EXPECT_EQ(test::StreamInMemory(flac).open(NoiseFile().bytes.replace(lengthOffset, 4, 4, '\0')),
              velmo_error_unknownformat);
}

TEST(FlacDecoder, DecodesFilesThatBeginWithAnId3Tag)
{
    const NoiseFile file;
    test::StreamInMemory stream(flac);
    ASSERT_EQ(stream.open("ID3\x04\0\0\0\0\x01\x02"s + std::string(130, '\0') + file.bytes), velmo_success);
    ASSERT_EQ(stream.seek(17000), velmo_success);
    EXPECT_TRUE(file.hasAt(17000, stream.read(100)));
}

TEST(FlacDecoder, DecodesAndSeeksInOgg)
{
    const NoiseFile file;
    const test::TempDir folder;
    for (const bool tellsLength : {true, false})
    {
        test::writeOggFlac(folder / "sample.ogg", file.audio, tellsLength);
        test::StreamInMemory stream(flac);
        ASSERT_EQ(stream.open(test::readFile(folder / "sample.ogg")), velmo_success);
        EXPECT_EQ(stream.length(), 20000u);
        for (const std::uint32_t frame : {0, 17000, 100, 8192, 19990})
        {
            ASSERT_EQ(stream.seek(frame), velmo_success);
            const auto samples = stream.read(10);
            EXPECT_TRUE(samples.size() == 20 && file.hasAt(frame, samples)) << frame;
        }
    }
}

TEST(FlacDecoder, ADamagedBlockIsAnErrorAndTheOthersStayReadable)
{
    NoiseFile file;
    file.bytes[file.bytes.size() / 2] ^= 0x10;
    test::StreamInMemory stream(flac);
    ASSERT_EQ(stream.open(file.bytes), velmo_success);

    EXPECT_EQ(stream.read(20000).size(), 2u * 8192);
    EXPECT_TRUE(stream.read(100).empty());
    EXPECT_EQ(stream.lastResult, velmo_error_reading);
    EXPECT_EQ(stream.seek(9000), velmo_error_reading);

    ASSERT_EQ(stream.seek(100), velmo_success);
    EXPECT_TRUE(file.hasAt(100, stream.read(100)));
}

TEST(FlacDecoder, ContinuesAtTheSamePositionAfterAFailedRead)
{
    const NoiseFile file;
    test::StreamInMemory stream(flac);
    ASSERT_EQ(stream.open(file.bytes), velmo_success);
    stream.read(4096);

    stream.bytes().unreadable = true;
    EXPECT_TRUE(stream.read(100).empty());

    stream.bytes().unreadable = false;
    const std::vector<float> samples = stream.read(100);
    EXPECT_TRUE(samples.size() == 200 && file.hasAt(4096, samples));
}

TEST(FlacDecoder, TruncatedFilesNeverReturnWrongSamples)
{
    const NoiseFile file;
    for (std::size_t size = 0; size < file.bytes.size(); size += size < 200 ? 1 : 4999)
    {
        test::StreamInMemory stream(flac);
        if (stream.open(file.bytes.substr(0, size)) != velmo_success)
            continue;
        const std::vector<float> samples = stream.read(20000);
        EXPECT_TRUE(samples.size() < 40000 && file.hasAt(0, samples)) << size;
        EXPECT_EQ(stream.seek(19999), velmo_error_reading) << size;
    }
}

TEST(FlacDecoder, MetadataThatDisagreesWithTheBlocksIsAnError)
{
    constexpr std::size_t maxBlockSizeOffset = 10;
    constexpr std::size_t channelsOffset = 20;
    for (const auto& [offset, mask] : {std::pair{maxBlockSizeOffset, 0x11}, std::pair{channelsOffset, 0x02}})
    {
        NoiseFile file;
        file.bytes[offset] = static_cast<char>(file.bytes[offset] ^ mask);
        test::StreamInMemory stream(flac);
        ASSERT_EQ(stream.open(file.bytes), velmo_success);
        EXPECT_TRUE(stream.read(100).empty()) << offset;
    }
}

TEST(FlacDecoder, ClosingGivesTheMemoryBack)
{
    test::StreamInMemory stream(flac);
    ASSERT_EQ(stream.open(NoiseFile().bytes), velmo_success);
    stream.read(5000);

    const test::AllocationCounter counter;
    stream.table.close(stream.instance);
    EXPECT_GT(counter.releases(), 0u);
}

} // namespace
} // namespace Sampler
