#include "streaming/velmo_ogg_pages.h"
#include "streaming/velmo_vorbis_setup.h"
#include "support/Measure.h"
#include "testing/StreamingRig.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>

namespace
{

using test::Samples;

/// No sample cache is configured, so every read goes to the decoder.
struct VorbisDecoder : testing::Test
{
    /// Writes "a.ogg" and decodes it from beginning to end.
    test::Audio encode(const test::Audio& audio)
    {
        test::writeVorbis(rig.folder / "a.ogg", audio);
        rig.add("a.ogg");
        return {test::TestStream(rig, "a.ogg").read(0, audio.frames()), 2, audio.sampleRate};
    }

    test::StreamingRig rig;
};

/// Bursts make the encoder change between long and short blocks, whose overlaps a seek has to get right.
test::Audio bursts(uint32_t frames)
{
    test::Audio audio = test::noiseOf(frames);
    for (size_t i = 0; i < audio.samples.size(); ++i)
        audio.samples[i] *= i % 9001 < 700 ? 1.0f : 0.01f;
    return audio;
}

/// Calls `visit(page, end)` with the positions of each page.
template <typename Visitor>
void visitPages(const std::string& bytes, Visitor visit)
{
    for (size_t page = 0, end = 0; page < bytes.size(); page = end)
        visit(page, end = std::min(bytes.find("OggS", page + 1), bytes.size()));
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
        velmo_ogg_seal_page({reinterpret_cast<uint8_t*>(&bytes[page]), end - page});
    };
    visitPages(bytes, shiftPage);
    return bytes;
}

/// The setup header and all that follows.
std::string packetsFromSetupOn(const std::string& bytes)
{
    constexpr size_t segmentCountOffset = 26;
    std::string packets;
    const auto appendBody = [&](size_t page, size_t end)
    {
        const size_t body = page + segmentCountOffset + 1 + static_cast<uint8_t>(bytes[page + segmentCountOffset]);
        packets.append(bytes, body, end - body);
    };
    visitPages(bytes, appendBody);
    return packets.substr(packets.find("\5vorbis"));
}

TEST_F(VorbisDecoder, GivesBackTheSignalAtItsExactLength)
{
    const test::Audio tone = test::sine({.seconds = 0.7, .channels = 2, .sampleRate = 48000});
    EXPECT_LT(test::largestDifference(encode(tone).samples, tone.samples), 0.05);

    test::TestStream stream(rig, "a.ogg");
    ASSERT_EQ(stream.prepare(0), velmo_stream_status::ready);
    EXPECT_EQ(stream.facts, (velmo_audio_facts{48000, static_cast<uint32_t>(tone.frames()), 2}));
}

TEST_F(VorbisDecoder, ASeekGivesTheVeryFramesOfAnUnbrokenDecoding)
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
    // As if cut out of a longer stream, and as if the encoder had been told to drop the first frames.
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

TEST_F(VorbisDecoder, ASeekDoesNotGoThroughWhatLiesBeforeIt)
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

TEST_F(VorbisDecoder, RefusesWhatItsLibraryWouldPlayAsNoise)
{
    for (uint8_t channels = 1; channels <= 8; ++channels)
    {
        const std::string name = std::to_string(channels);
        test::writeVorbis(rig.folder / name, test::noise({.seconds = 0.1, .channels = channels}));
        rig.add(name);
        EXPECT_EQ(test::TestStream(rig, name).prepare(0),
                  channels <= 4 ? velmo_stream_status::ready : velmo_stream_status::unreadable)
            << name;

        // Of six channels, the encoder codes the low-frequency one by itself.
        const std::string setup = packetsFromSetupOn(test::readFile(rig.folder / name));
        const std::span bytes(reinterpret_cast<const uint8_t*>(setup.data()), setup.size());
        EXPECT_EQ(velmo_vorbis_has_submaps(bytes, channels), channels == 6) << name;
    }
}

TEST_F(VorbisDecoder, ACutFileIsRefusedOrPlaysItsWholePages)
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

TEST_F(VorbisDecoder, LyingCommentLengthsAreHarmlessEvenUnderARightChecksum)
{
    const test::Audio decoded = encode(test::noiseOf(1000));
    const std::string whole = test::readFile(rig.folder / "a.ogg");
    const size_t page = whole.find("OggS", 1);
    const size_t pageSize = whole.find("OggS", page + 1) - page;
    for (size_t position = whole.find("\3vorbis"); position < whole.find("\5vorbis"); ++position)
    {
        std::string bytes = std::string(whole).replace(position, 1, 1, '\xFF');
        velmo_ogg_seal_page({reinterpret_cast<uint8_t*>(&bytes[page]), pageSize});
        const std::string name = std::to_string(position);
        test::writeFile(rig.folder / name, bytes);
        rig.add(name);
        test::TestStream stream(rig, name);
        const Samples samples = stream.read(0, 1000);
        EXPECT_TRUE(stream.status == velmo_stream_status::unreadable || samples == decoded.samples) << position;
    }
}

} // namespace
