#include "support/Measure.h"
#include "testing/StreamingRig.h"

#include <gtest/gtest.h>
#include <ogg/ogg.h>

#include <cstring>
#include <random>

namespace
{

using test::Samples;

/// These tests don't configure a sample cache, so each read calls the decoder.
struct VorbisDecoder : testing::Test
{
    /// Encodes the audio as "a.ogg", decodes the whole file, and returns the result.
    test::Audio encode(const test::Audio& audio)
    {
        test::writeVorbis(rig.folder / "a.ogg", audio);
        rig.add("a.ogg");
        return {test::TestStream(rig, "a.ogg").read(0, audio.frames()), 2, audio.sampleRate};
    }

    test::StreamingRig rig;
};

/// Returns quiet noise with loud bursts. The bursts make the encoder switch between long and short blocks. Seeking is
/// difficult where these blocks overlap.
test::Audio bursts(uint32_t frames)
{
    test::Audio audio = test::noiseOf(frames);
    for (size_t i = 0; i < audio.samples.size(); ++i)
        audio.samples[i] *= i % 9001 < 700 ? 1.0f : 0.01f;
    return audio;
}

/// Calls `visit(start, end)` for each page of an Ogg file. `start` and `end` are the positions of the page in `bytes`.
template <typename Visitor>
void visitPages(const std::string& bytes, Visitor visit)
{
    for (size_t page = 0, end = 0; page < bytes.size(); page = end)
        visit(page, end = std::min(bytes.find("OggS", page + 1), bytes.size()));
}

ogg_page pageAt(std::string& bytes, size_t page, size_t end)
{
    constexpr size_t segmentCountOffset = 26;
    auto* const header = reinterpret_cast<unsigned char*>(&bytes[page]);
    const long headerSize = segmentCountOffset + 1 + header[segmentCountOffset];
    return {header, headerSize, header + headerSize, static_cast<long>(end - page) - headerSize};
}

std::string withShiftedGranules(std::string bytes, int64_t shift)
{
    constexpr size_t granuleOffset = 6;
    const auto shiftPage = [&](size_t page, size_t end)
    {
        int64_t granule = 0;
        std::memcpy(&granule, &bytes[page + granuleOffset], sizeof granule);
        granule += granule > 0 ? shift : 0;
        std::memcpy(&bytes[page + granuleOffset], &granule, sizeof granule);
        ogg_page changed = pageAt(bytes, page, end);
        ogg_page_checksum_set(&changed);
    };
    visitPages(bytes, shiftPage);
    return bytes;
}

TEST_F(VorbisDecoder, DecodesTheSignalWithItsExactLength)
{
    const test::Audio tone = test::sine({.seconds = 0.7, .channels = 2, .sampleRate = 48000});
    EXPECT_LT(test::largestDifference(encode(tone).samples, tone.samples), 0.05);

    test::TestStream stream(rig, "a.ogg");
    ASSERT_EQ(stream.prepare(0), velmo_stream_status::ready);
    EXPECT_EQ(stream.facts, (velmo_audio_facts{48000, static_cast<uint32_t>(tone.frames()), 2}));
}

TEST_F(VorbisDecoder, SeekingGivesTheSameFramesAsContinuousDecoding)
{
    constexpr uint32_t length = 400'123;
    const test::Audio decoded = encode(bursts(length));
    std::vector<uint32_t> frames = {length - 1, 0, length - 700, 1, 30'000, 2048, 2047};
    std::mt19937 random(1);
    for (int i = 0; i < 150; ++i)
        frames.push_back(random() % length);

    test::TestStream stream(rig, "a.ogg");
    for (const uint32_t frame : frames)
        ASSERT_TRUE(stream.read(frame, 600) == framesOf(decoded, frame, 600)) << frame;
}

TEST_F(VorbisDecoder, AStreamMayBeginAtAnyGranulePosition)
{
    constexpr uint32_t length = 200'000;
    const test::Audio decoded = encode(bursts(length));
    // With the first shift, the file looks like a part of a longer stream. With the second, its first 300 frames have
    // negative positions, and must not be played.
    for (const int64_t shift : {1'000'000, -300})
    {
        const std::string name = std::to_string(shift);
        test::writeFile(rig.folder / name, withShiftedGranules(test::readFile(rig.folder / "a.ogg"), shift));
        rig.add(name);
        const auto dropped = static_cast<uint32_t>(std::max<int64_t>(-shift, 0));

        test::TestStream stream(rig, name);
        ASSERT_EQ(stream.prepare(0), velmo_stream_status::ready);
        EXPECT_EQ(stream.facts.length, length - dropped);
        for (const uint32_t frame : {0u, 150'000u, 60'000u, 100u, length - 1000})
            EXPECT_TRUE(stream.read(frame, 1200) == framesOf(decoded, frame + dropped, 1200)) << shift << " " << frame;
    }
}

TEST_F(VorbisDecoder, StreamsMayBeginWithinAPacketAndContainEmptyPackets)
{
    constexpr uint32_t length = 200'000;
    const test::Audio decoded = encode(test::noiseOf(length));
    const std::string whole = test::readFile(rig.folder / "a.ogg");
    constexpr size_t flags = 5, segmentSizes = 27, headerPages = 2, firstPage = 20;
    std::string cut;
    size_t number = 0;
    const auto takePage = [&](size_t start, size_t end)
    {
        std::string page = whole.substr(start, end - start);
        if (number == firstPage)
        {
            // Remove the beginning of the first packet, as if the stream had been cut in the middle of this packet.
            // Also add an empty packet at the end of the page.
            const size_t segments = static_cast<uint8_t>(page[segmentSizes - 1]);
            ASSERT_EQ(page[segmentSizes], '\xFF');
            page.erase(segmentSizes + segments, 255);
            page.erase(segmentSizes, 1).insert(segmentSizes + segments - 1, 1, '\0');
            page[flags] |= 1;
            ogg_page changed = pageAt(page, 0, page.size());
            ogg_page_checksum_set(&changed);
        }
        if (number < headerPages || number >= firstPage)
            cut += page;
        ++number;
    };
    visitPages(whole, takePage);
    test::writeFile(rig.folder / "cut.ogg", cut);
    rig.add("cut.ogg");

    test::TestStream stream(rig, "cut.ogg");
    ASSERT_EQ(stream.prepare(0), velmo_stream_status::ready);
    const uint32_t left = stream.facts.length;
    EXPECT_TRUE(0 < left && left < length);
    EXPECT_TRUE(stream.read(0, left) == framesOf(decoded, length - left, left));
}

TEST_F(VorbisDecoder, SeekingIgnoresDamageBeforeTheNewPosition)
{
    const test::Audio decoded = encode(test::noiseOf(200'000));
    std::string bytes = test::readFile(rig.folder / "a.ogg");
    bytes[bytes.size() / 3] ^= 1;
    test::writeFile(rig.folder / "holed.ogg", bytes);
    rig.add("holed.ogg");

    test::TestStream stream(rig, "holed.ogg");
    EXPECT_TRUE(stream.read(150'000, 50'000) == framesOf(decoded, 150'000, 50'000));
    stream.read(0, 150'000);
    EXPECT_EQ(stream.status, velmo_stream_status::unreadable);
}

TEST_F(VorbisDecoder, SurroundChannelsHaveTheSameOrderAsInWaveFiles)
{
    // Each letter is a channel. L, C and R are the front channels, and F is the low-frequency channel. b and c are the
    // back pair, s and t are the side pair, and m is a single back channel.
    const std::pair<std::string, std::string> orders[] = {
        {"L", "L"},         {"LR", "LR"},         {"LCR", "LRC"},         {"LRbc", "LRbc"},
        {"LCRbc", "LRCbc"}, {"LCRbcF", "LRCFbc"}, {"LCRstmF", "LRCFmst"}, {"LCRstbcF", "LRCFbcst"},
    };
    for (const auto& [inVorbis, inWave] : orders)
    {
        const auto channels = static_cast<int>(inWave.size());
        const test::Audio wave = test::noise({.seconds = 0.1, .channels = channels});
        test::Audio vorbis = wave;
        for (size_t i = 0; i < wave.samples.size(); ++i)
            vorbis.samples[i - i % inWave.size() + inVorbis.find(inWave[i % inWave.size()])] = wave.samples[i];
        test::writeVorbis(rig.folder / inVorbis, vorbis);
        rig.add(inVorbis);
        rig.add("wave" + inWave, wave);

        const Samples heard = test::TestStream(rig, inVorbis).read(0, wave.frames());
        const Samples expected = test::TestStream(rig, "wave" + inWave).read(0, wave.frames());
        EXPECT_LT(test::largestDifference(heard, expected), 0.3 * test::peak(expected)) << inWave;
    }
}

TEST_F(VorbisDecoder, TruncatedFilesAreRefusedOrPlayAllCompletePages)
{
    const test::Audio decoded = encode(bursts(40'000));
    const std::string whole = test::readFile(rig.folder / "a.ogg");
    int playable = 0;
    for (size_t size = 0; size < whole.size(); size += size < 200 ? 1 : 211)
    {
        const std::string name = std::to_string(size);
        test::writeFile(rig.folder / name, whole.substr(0, size));
        rig.add(name);
        test::TestStream stream(rig, name);
        if (stream.prepare(0) == velmo_stream_status::unreadable)
            continue;
        ++playable;
        EXPECT_LT(stream.facts.length, decoded.frames());
        EXPECT_TRUE(stream.read(0, stream.facts.length) == framesOf(decoded, 0, stream.facts.length)) << size;
    }
    EXPECT_GT(playable, 0);
}

TEST_F(VorbisDecoder, AChangedByteGivesAnErrorAndNeverNoise)
{
    const test::Audio decoded = encode(bursts(20'000));
    const std::string whole = test::readFile(rig.folder / "a.ogg");
    for (size_t position = 0; position < whole.size(); position += position < 150 ? 1 : 173)
    {
        const std::string name = std::to_string(position);
        test::writeFile(rig.folder / name, std::string(whole).replace(position, 1, 1, ~whole[position]));
        rig.add(name);
        test::TestStream stream(rig, name);
        stream.prepare(0);
        const uint32_t length = stream.facts.length;
        const Samples samples = stream.read(0, length);
        EXPECT_TRUE(stream.status == velmo_stream_status::unreadable || samples == framesOf(decoded, 0, length))
            << position;
    }
}

TEST_F(VorbisDecoder, ManipulatedFilesWithCorrectChecksumsGiveFiniteSamples)
{
    encode(test::noiseOf(1000));
    std::string whole = test::readFile(rig.folder / "a.ogg");
    int count = 0;
    const auto changeEachByte = [&](size_t start, size_t end)
    {
        for (long position = 0; position < pageAt(whole, start, end).body_len; ++position)
        {
            std::string bytes = whole;
            ogg_page page = pageAt(bytes, start, end);
            page.body[position] = 0xFF;
            ogg_page_checksum_set(&page);
            const std::string name = std::to_string(++count);
            test::writeFile(rig.folder / name, bytes);
            rig.add(name);
            for (const float sample : test::TestStream(rig, name).read(0, 1000))
                ASSERT_TRUE(std::isfinite(sample)) << start << " " << position;
        }
    };
    visitPages(whole, changeEachByte);
}

} // namespace
