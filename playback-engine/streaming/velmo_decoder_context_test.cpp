#include "streaming/velmo_wave_decoder.h"
#include "testing/StreamingRig.h"

#include <gtest/gtest.h>

#include <cstring>
#include <deque>

namespace
{

using Report = test::StreamingRig::Report;

struct OpeningADecoder : testing::Test
{
    /// Registers a copy of the Wave decoder with a different name. `change` can replace its functions.
    void registerVariant(void (*change)(velmo_decoder&))
    {
        velmo_decoder decoder = velmo_wave_decoder;
        std::strcpy(decoder.name, std::to_string(velmo_get_decoder_count(rig)).c_str());
        change(decoder);
        test::require(velmo_register_custom_decoder(rig, &decoder));
    }

    velmo_result measure(const char* name) { return velmo_get_audio_file_length_in_seconds(rig, name, &seconds); }

    test::StreamingRig rig;
    double seconds = -1;
};

template <velmo_result result>
void refuseWith(velmo_decoder& decoder)
{
    decoder.open = [](void*, const velmo_data_reader_functions* reader, void* instance)
    {
        EXPECT_EQ(reader->get_position(instance), 0u);
        char bytes[20];
        reader->read(instance, bytes, sizeof bytes, true);
        return result;
    };
}

TEST_F(OpeningADecoder, TheNewestSuitableDecoderIsUsedAndReadsFromTheFirstByte)
{
    registerVariant([](velmo_decoder& decoder) { decoder.get_sample_rate = [](void*) { return 24000u; }; });
    registerVariant(refuseWith<velmo_error_unknownformat>);
    registerVariant(refuseWith<velmo_error_invalidformat>);
    rig.add("a.wav", test::noiseOf(48000));

    EXPECT_EQ(measure("a.wav"), velmo_success);
    EXPECT_EQ(seconds, 2.0);
    EXPECT_EQ(rig.reader.instances, 0);
}

TEST_F(OpeningADecoder, AReadingErrorEndsTheSearch)
{
    registerVariant(refuseWith<velmo_error_reading>);
    rig.add("a.wav", test::noiseOf(100));
    EXPECT_EQ(measure("a.wav"), velmo_error_reading);
}

TEST_F(OpeningADecoder, EachFailureIsReportedOnceWithThePath)
{
    test::writeFile(rig.folder / "empty", "");
    test::writeFile(rig.folder / "text", std::string(100, 'x'));
    test::writeWave(rig.folder / "wide", test::noise({.seconds = 0.01, .channels = 9}));
    test::writeVorbis(rig.folder / "wider", test::noise({.seconds = 0.01, .channels = 9}));
    const std::pair<std::string, velmo_result> cases[] = {{"missing", velmo_error_filenotfound},
                                                          {"empty", velmo_error_invalidinput},
                                                          {"text", velmo_error_unknownformat},
                                                          {"wide", velmo_error_unsupportedchannelmapping},
                                                          {"wider", velmo_error_unsupportedchannelmapping}};
    std::vector<Report> expected;
    for (const auto& [name, code] : cases)
    {
        rig.add(name);
        EXPECT_EQ(measure(name.c_str()), code);
        expected.emplace_back(code, "Failed to open audio file \"" + name + "\".");
    }
    EXPECT_EQ(rig.reports(), expected);
    EXPECT_EQ(rig.reader.instances, 0);
}

TEST_F(OpeningADecoder, DecodersAreNotAskedForFramesAfterTheEnd)
{
    registerVariant([](velmo_decoder& decoder) { decoder.get_length = [](void*) { return 1500u; }; });
    test::require(velmo_configure_sample_cache(rig, 16, 1024));
    test::Audio audio = test::noiseOf(3000);
    rig.add("a.wav", audio);

    audio.samples.resize(2 * 1500);
    EXPECT_EQ(test::TestStream(rig, "a.wav").read(1000, 2000), framesOf(audio, 1000, 2000));
}

TEST_F(OpeningADecoder, AFileWithTooFewFramesPlaysUpToTheMissingFrames)
{
    registerVariant([](velmo_decoder& decoder) { decoder.get_length = [](void*) { return 9000u; }; });
    test::require(velmo_configure_sample_cache(rig, 64, 1024));
    const test::Audio audio = test::noiseOf(3000);
    rig.add("a.wav", audio);

    test::TestStream stream(rig, "a.wav");
    EXPECT_EQ(stream.read(0, 2048), framesOf(audio, 0, 2048));
    EXPECT_EQ(stream.status, velmo_stream_status::ready);
    EXPECT_EQ(stream.read(2048, 2048), test::Samples(4096));
    EXPECT_EQ(stream.status, velmo_stream_status::unreadable);
    EXPECT_EQ(rig.reports(),
              std::vector<Report>({{velmo_error_reading, "Retrieved too few frames from audio file \"a.wav\"."}}));
}

TEST_F(OpeningADecoder, DecodersOfPlayingFilesStayOpenButTheNumberOfOpenFilesIsLimited)
{
    static int openings;
    openings = 0;
    registerVariant(
        [](velmo_decoder& decoder)
        {
            decoder.open = [](auto... arguments)
            {
                ++openings;
                return velmo_wave_decoder.open(arguments...);
            };
        });
    test::StreamingRig other;
    const test::Audio audio = test::noiseOf(9000);
    std::deque<test::TestStream> streams;
    for (test::StreamingRig* each : {&other, &rig})
    {
        test::require(velmo_configure_sample_cache(*each, 1024, 128));
        for (int i = 0; i < 100; ++i)
        {
            each->add(std::to_string(i), audio);
            EXPECT_EQ(streams.emplace_back(*each, std::to_string(i)).prepare(0), velmo_stream_status::ready);
        }
    }

    // Both rigs together have 200 files. The first 128 of them stay open, and the others are closed after each read. So
    // the file of the last stream is closed now. Change its size. The stream must notice the change when it opens the
    // file again, and report the file as unreadable.
    test::writeWave(rig.folder / "99", test::noiseOf(9001, 2));
    for (test::TestStream& stream : streams)
        EXPECT_EQ(stream.read(8800, 100) == framesOf(audio, 8800, 100), &stream != &streams.back());
    EXPECT_EQ(streams.back().status, velmo_stream_status::unreadable);
    EXPECT_EQ(openings, 100);
    EXPECT_EQ(rig.reader.instances + other.reader.instances, 128);
    streams.clear();
    EXPECT_EQ(rig.reader.instances + other.reader.instances, 0);
}

} // namespace
