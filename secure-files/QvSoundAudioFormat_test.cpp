/*
 * Sends generated noise through the writer and examines the result with JUCE's FLAC reader, with
 * libFLAC's metadata functions and byte by byte. The other tests cover empty samples, refused
 * settings and a full disk. The helper that encodes also passes the audio in two parts, so the
 * tests that use it cover more than one call to the writer.
 */
#include "QvSoundAudioFormat.h"

#include "support/Files.h"
#include "support/Tones.h"

#include <FLAC/metadata.h>
#include <gtest/gtest.h>

namespace
{

using Writer = std::unique_ptr<juce::AudioFormatWriter>;

Writer makeWriter(juce::OutputStream* stream, unsigned channels = 2, int bits = 24)
{
    // The format object is gone after this statement, so the writer must work without it.
    return Writer(QvSoundAudioFormat({}).createWriterFor(stream, 48000, channels, bits, {}, 8));
}

juce::AudioBuffer<float> noise(int channels, double seconds)
{
    const auto audio = test::noise({.seconds = seconds, .channels = channels, .sampleRate = 48000});
    juce::AudioBuffer<float> buffer(channels, static_cast<int>(audio.frames()));
    for (int channel = 0; channel < channels; ++channel)
        buffer.copyFrom(channel, 0, test::channelOf(audio.samples, channel, channels).data(), buffer.getNumSamples());
    return buffer;
}

std::string encode(const juce::AudioBuffer<float>& audio, int bits = 24)
{
    juce::MemoryBlock block;
    auto writer = makeWriter(new juce::MemoryOutputStream(block, false), audio.getNumChannels(), bits);
    // With an odd number of frames, the second part is one frame longer. Neither part has to end
    // at a block boundary.
    const int half = audio.getNumSamples() / 2;
    EXPECT_TRUE(writer->writeFromAudioSampleBuffer(audio, 0, half));
    EXPECT_TRUE(writer->writeFromAudioSampleBuffer(audio, half, audio.getNumSamples() - half));
    // The writer owns the stream, and the stream gives `block` its final size when it is
    // destroyed. Read the block only after this.
    writer.reset();
    return {static_cast<const char*>(block.getData()), block.getSize()};
}

} // namespace

TEST(QvSoundAudioFormat, WritesPlainFlacThatAnotherDecoderReads)
{
    for (const auto& [channels, bits] : {std::pair(2, 24), std::pair(1, 16)})
    {
        const auto audio = noise(channels, 0.25);
        const auto bytes = encode(audio, bits);
        // The `false` means that the input stream doesn't copy the data, so `bytes` must outlive
        // the reader.
        const std::unique_ptr<juce::AudioFormatReader> reader(juce::FlacAudioFormat().createReaderFor(
            new juce::MemoryInputStream(bytes.data(), bytes.size(), false), true));
        ASSERT_TRUE(reader);
        ASSERT_EQ(reader->lengthInSamples, audio.getNumSamples());
        EXPECT_EQ(reader->sampleRate, 48000);

        juce::AudioBuffer<float> decoded(channels, audio.getNumSamples());
        reader->read(&decoded, 0, decoded.getNumSamples(), 0, true, true);
        // Adding the original with a gain of -1 leaves only the difference between the two
        // signals.
        for (int channel = 0; channel < channels; ++channel)
            decoded.addFrom(channel, 0, audio, channel, 0, audio.getNumSamples(), -1.0f);
        // Samples range from -1 to 1, so one step at 16 bits is 2/65536, or 2 to the power of -15.
        // The limit is just above one step, which leaves room for rounding.
        EXPECT_LE(decoded.getMagnitude(0, decoded.getNumSamples()), std::ldexp(1.01f, 1 - bits));
    }
}

TEST(QvSoundAudioFormat, EverySeekPointLeadsToItsFrame)
{
    const test::TempDir folder;
    const auto bytes = encode(noise(2, 1.5));
    test::writeFile(folder / "s", bytes);

    const std::unique_ptr<FLAC__Metadata_SimpleIterator, decltype(&FLAC__metadata_simple_iterator_delete)> blocks(
        FLAC__metadata_simple_iterator_new(), FLAC__metadata_simple_iterator_delete);
    ASSERT_TRUE(FLAC__metadata_simple_iterator_init(blocks.get(), (folder / "s").c_str(), true, false));
    // If there is no seek table, moving past the last block fails, and the assertion ends the
    // loop.
    while (FLAC__metadata_simple_iterator_get_block_type(blocks.get()) != FLAC__METADATA_TYPE_SEEKTABLE)
        ASSERT_TRUE(FLAC__metadata_simple_iterator_next(blocks.get()));
    const std::unique_ptr<FLAC__StreamMetadata, decltype(&FLAC__metadata_object_delete)> block(
        FLAC__metadata_simple_iterator_get_block(blocks.get()), FLAC__metadata_object_delete);

    ASSERT_TRUE(block->is_last);
    // The seek points count from the first frame, which follows the last metadata block. The 4 is
    // the length of the header before the content of that block, so this sum is only right if the
    // seek table comes last.
    const auto firstFrame = FLAC__metadata_simple_iterator_get_block_offset(blocks.get()) + 4 + block->length;
    const auto& table = block->data.seek_table;
    // 1.5 seconds are 72000 frames. They fill 17 blocks of 4096 and part of another, which makes
    // 18.
    ASSERT_EQ(table.num_points, 18u);
    for (unsigned number = 0; number < table.num_points; ++number)
    {
        EXPECT_EQ(table.points[number].sample_number, number * 4096);
        const auto frameHeader = bytes.substr(firstFrame + table.points[number].stream_offset, 5);
        // FF F8 starts a frame in a stream with a fixed block size. The fifth byte holds the
        // number of the frame, which fits in one byte as long as it is below 128.
        EXPECT_TRUE(frameHeader.starts_with("\xFF\xF8") && frameHeader[4] == static_cast<char>(number)) << number;
    }
}

TEST(QvSoundAudioFormat, AnEmptySampleIsAStreamWithoutFrames)
{
    // Both parts have a length of zero here, but the stream must still begin with the FLAC marker.
    EXPECT_TRUE(encode(juce::AudioBuffer<float>(2, 0)).starts_with("fLaC"));
}

TEST(QvSoundAudioFormat, ReturnsNoWriterForUnsupportedFormats)
{
    // Lives on the stack, so the test would break if a failed call deleted the stream or took
    // ownership of it.
    juce::MemoryOutputStream stillOurs;
    EXPECT_FALSE(makeWriter(nullptr));
    EXPECT_FALSE(makeWriter(&stillOurs, 2, 32));
    EXPECT_FALSE(makeWriter(&stillOurs, 0));
}

TEST(QvSoundAudioFormat, FlushReportsAFullDisk)
{
    const auto writer = makeWriter(new juce::FileOutputStream(juce::File("/dev/full")));
    const auto audio = noise(2, 0.01);
    // These 480 frames are accepted, although the device `/dev/full` refuses all data. The error
    // must appear in flush(), and the writer must take no more audio after that.
    EXPECT_TRUE(writer->writeFromAudioSampleBuffer(audio, 0, audio.getNumSamples()));
    EXPECT_FALSE(writer->flush());
    EXPECT_FALSE(writer->writeFromAudioSampleBuffer(audio, 0, audio.getNumSamples()));
}
