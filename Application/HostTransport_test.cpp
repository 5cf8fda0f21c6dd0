#include "HostTransport.h"

#include <gmock/gmock.h>

#include <cmath>
#include <numeric>
#include <span>

using Sampler::HostTransport;
using Sampler::ReportedPosition;
using testing::Each, testing::IsEmpty, testing::Truly;

namespace
{

struct Passage
{
    int bars;
    double beatsPerBar, beatUnit;
    /// In quarter notes per minute. The tempo changes evenly from `tempo` at the beginning of the passage to
    /// `lastTempo` at its end.
    double tempo, lastTempo = tempo;

    double getBarLength() const { return beatsPerBar * 4 / beatUnit; }
    double getSeconds() const { return bars * getBarLength() * 120 / (tempo + lastTempo); }
};

/// The correct position in the song at one moment. `place` is the position in the bar, in quarter notes.
struct Moment
{
    Passage passage;
    double time, tempo, place;
    int bar;
    /// The number of quarter notes, and the number of beats, from the beginning of the song to this bar.
    double quarters, beats;

    /// Returns the number of the current beat. The first beat of a bar has the number 0.
    double getBeat() const { return std::floor(place * passage.beatUnit / 4 + 1e-9); }
};

Moment find(const std::vector<Passage>& song, double time)
{
    Moment moment{.time = time};
    double start = 0;
    for (const Passage& passage : song)
    {
        moment.passage = passage;
        const double seconds = time - start;
        if (seconds < passage.getSeconds() - 1e-9)
        {
            const double slope = (passage.lastTempo - passage.tempo) / passage.getSeconds();
            moment.tempo = passage.tempo + slope * seconds;
            const double quarters = (passage.tempo + moment.tempo) / 120 * seconds;
            const double bars = std::floor(quarters / passage.getBarLength() + 1e-9);
            moment.place = std::max(quarters - bars * passage.getBarLength(), 0.0);
            moment.bar += static_cast<int>(bars);
            moment.quarters += bars * passage.getBarLength();
            moment.beats += bars * passage.beatsPerBar;
            return moment;
        }
        start += passage.getSeconds();
        moment.bar += passage.bars;
        moment.quarters += passage.bars * passage.getBarLength();
        moment.beats += passage.bars * passage.beatsPerBar;
    }
    ADD_FAILURE() << "The song ends before " << time;
    return moment;
}

/// Returns the number of completed beats in the bar, plus the elapsed part of the current beat in quarter notes. This
/// part is rounded down to the host's resolution, which is given in ticks per quarter note.
double tellBeatsAndQuarters(const Moment& now, int ticks)
{
    const double rest = now.place - now.getBeat() * 4 / now.passage.beatUnit;
    return now.getBeat() + std::floor(rest * ticks + 1e-6) / ticks;
}

struct Host
{
    const char* name;
    /// Sets `barBeat` and `beat` if this host reports them. Also changes the other fields that it reports in its own
    /// way.
    void (*tell)(const Moment& now, ReportedPosition& told);
    /// True if the host reports a position only when a beat begins, or when another value such as the tempo changes.
    bool tellsOnlyBeats = false;
    /// True if the host's reports don't show at which beat playback continues after a jump. In this case, the position
    /// isn't checked in the first bar after the jump.
    bool isLostInJumps = false;
};

void tellAsArdour7(const Moment& now, ReportedPosition& told)
{
    told.barBeat = tellBeatsAndQuarters(now, 1920);
    // Ardour 7 adds the number of completed beats and the elapsed quarter notes of the current beat, although a beat
    // may be a half note. So in 2/2, `barBeat` already reaches 2 in the middle of the second beat, and Ardour reports
    // the next bar too early.
    if (told.barBeat >= now.passage.beatsPerBar)
    {
        told.barBeat -= now.passage.beatsPerBar;
        ++told.bar;
    }
    // During a gradual change of tempo, Ardour 7 keeps reporting the first tempo.
    told.beatsPerMinute = now.passage.tempo;
}

const Host hosts[] = {
    {"Ardour 7", tellAsArdour7},
    {"Ardour 7 in short blocks", tellAsArdour7, true},
    {"Ardour 8", [](const Moment& now, ReportedPosition& told) { told.barBeat = tellBeatsAndQuarters(now, 1920); }},
    {"MuSE",
     [](const Moment& now, ReportedPosition& told)
     {
         told.barBeat = tellBeatsAndQuarters(now, 384);
         told.beat = now.bar * now.passage.beatsPerBar + told.barBeat;
     }},
    {"Carla",
     [](const Moment& now, ReportedPosition& told)
     {
         told.barBeat = now.place * now.passage.beatUnit / 4;
         told.beat = std::floor(told.barBeat);
     }},
    {"LV2's definition",
     [](const Moment& now, ReportedPosition& told)
     {
         told.barBeat = now.place * now.passage.beatUnit / 4;
         told.beatsPerMinute = now.tempo * now.passage.beatUnit / 4;
     }},
    {"built with JUCE",
     [](const Moment& now, ReportedPosition& told)
     {
         told.barBeat = now.place;
         told.beat = now.quarters + now.place;
     }},
    {"Qtractor 1.5",
     [](const Moment& now, ReportedPosition& told)
     {
         told.barBeat = now.beats;
         told.beat = now.getBeat() + 1;
         told.beatsPerMinute = now.tempo * now.passage.beatUnit / 4;
     },
     true},
    {"Qtractor 0.9",
     [](const Moment& now, ReportedPosition& told)
     {
         // Qtractor 0.9 assumes that all earlier bars are as long as the current one. If they were shorter, `beat`
         // becomes negative. Qtractor then reports huge numbers, because of an integer overflow.
         told.barBeat = now.bar * now.passage.beatsPerBar;
         told.beat = now.beats + now.getBeat() - told.barBeat + 1;
         if (told.beat < 0)
         {
             told.beat += 4294967296.0;
             told.barBeat = -4294967296.0;
         }
     },
     true, true},
};

/// Plays a song like a host does, and compares the position that HostTransport returns with the correct one.
class Performance
{
public:
    Performance(const Host& songsHost, const std::vector<Passage>& itsSong, double blockLength)
        : host(songsHost), song(itsSong), block(blockLength)
    {
    }

    void stop(double time) { render(find(song, time), 0); }

    /// Returns the times at which the time signature, the position in the bar or the tempo was wrong.
    std::vector<double> play(double from, double to)
    {
        std::vector<double> errors;
        const int firstBar = find(song, from).bar;
        for (int index = 0; from + (index + 1) * block < to; ++index)
        {
            const Moment now = find(song, from + index * block);
            const auto played = render(now, 1);
            const double place = played.ppqPosition - now.bar * now.passage.getBarLength();
            const bool isLost = host.isLostInJumps && from > 0 && now.bar == firstBar;
            const double lateness = host.tellsOnlyBeats ? block * now.tempo / 60 : 0;
            const bool isRamp = now.passage.lastTempo != now.passage.tempo;
            if (played.timeSigNumerator != now.passage.beatsPerBar ||
                played.timeSigDenominator != now.passage.beatUnit ||
                (!isLost && std::abs(place - now.place) > 0.003 + lateness) ||
                std::abs(played.bpm - now.tempo) > (isRamp ? host.tellsOnlyBeats ? 8 : 3.5 : 0.01))
                errors.push_back(now.time);
        }
        return errors;
    }

private:
    Sampler::PlaybackInfo render(const Moment& now, double speed)
    {
        ReportedPosition told{.time = now.time, .speed = speed, .bar = static_cast<double>(now.bar)};
        told.beatsPerBar = now.passage.beatsPerBar;
        told.beatUnit = now.passage.beatUnit;
        told.beatsPerMinute = now.tempo;
        host.tell(now, told);
        const std::array news{speed, told.bar, now.getBeat(), told.beatsPerMinute};
        const bool isNew = std::exchange(lastNews, news) != news || now.time != expectedTime;
        expectedTime = now.time + speed * block;
        return transport.beginBlock(isNew || !host.tellsOnlyBeats ? std::optional(told) : std::nullopt, block);
    }

    const Host& host;
    const std::vector<Passage>& song;
    const double block;
    HostTransport transport;
    std::array<double, 4> lastNews{};
    double expectedTime = 0;
};

double getLength(std::span<const Passage> passages)
{
    return std::accumulate(passages.begin(), passages.end(), 0.0,
                           [](double seconds, const Passage& passage) { return seconds + passage.getSeconds(); });
}

/// Calls `check` for each song with each host and several block lengths. Before each call, the host reports that it has
/// stopped at the beginning of the song.
template <typename Check>
void performAll(const std::vector<std::vector<Passage>>& songs, Check check)
{
    for (const auto& song : songs)
        for (const Host& host : hosts)
            for (const int frames : {64, 1024, 2048})
            {
                SCOPED_TRACE(testing::Message() << host.name << ", song " << &song - songs.data() << ", " << frames);
                Performance performance(host, song, frames / 48000.0);
                performance.stop(0);
                check(performance, song);
            }
}

} // namespace

TEST(HostTransport, KnowsThePlaceInTheBarAndTheTempoInEveryHost)
{
    performAll(
        {
            {{2, 3, 4, 120}, {2, 4, 4, 120}, {2, 6, 8, 120}, {2, 7, 8, 120}, {2, 12, 16, 120}, {2, 4, 4, 90}},
            {{2, 4, 4, 110}, {2, 6, 8, 110}, {2, 4, 4, 110}, {2, 6, 8, 75}, {2, 6, 8, 150}},
            {{2, 4, 4, 120}, {1, 6, 8, 120}, {2, 2, 2, 120}, {2, 3, 2, 90}, {2, 4, 4, 90}},
            {{1, 4, 4, 80}, {4, 4, 4, 80, 160}, {2, 6, 8, 160}, {4, 6, 8, 160, 100}, {2, 3, 4, 100}},
        },
        [](Performance& performance, const std::vector<Passage>& song)
        {
            EXPECT_THAT(performance.play(0, getLength(song)), IsEmpty());
            for (std::size_t index = 1; index < song.size(); ++index)
            {
                const double start = getLength(std::span(song).first(index));
                performance.stop(start);
                for (int loop = 0; loop < 3; ++loop)
                    EXPECT_THAT(performance.play(start, start + song[index].getSeconds()), IsEmpty()) << index;
            }
        });
}

/// Ardour 7 reports the same tempo before, during and after each gradual change of tempo in this song. So only the
/// position shows when the change is over.
TEST(HostTransport, TheEndOfAGradualTempoChangeIsNoticedAtOnce)
{
    const std::vector<Passage> song{
        {2, 4, 4, 120}, {2, 4, 4, 120, 80}, {2, 3, 4, 120}, {4, 3, 4, 120, 160}, {2, 4, 4, 120}};
    for (const Host& host : hosts)
        for (const double block : {512 / 48000.0, 1024 / 48000.0})
        {
            if (host.tellsOnlyBeats)
                continue;
            SCOPED_TRACE(testing::Message() << host.name << ", " << block);
            const double ends[] = {getLength(std::span(song).first(2)), getLength(std::span(song).first(4))};
            const auto isRightAfterRamp = [&](double time) {
                return std::ranges::any_of(ends,
                                           [&](double end) { return std::abs(time - end - block) < 1.1 * block; });
            };
            EXPECT_THAT(Performance(host, song, block).play(0, getLength(song)), Each(Truly(isRightAfterRamp)));
        }
}

/// In these songs, the time signature and the tempo change at the same time. HostTransport doesn't know yet whether the
/// host's tempo is in beats or in quarter notes per minute.
TEST(HostTransport, DetectsWithinOneBarWhetherTheTempoCountsBeatsOrQuarterNotes)
{
    performAll(
        {
            {{2, 4, 4, 120}, {2, 6, 8, 73}, {2, 4, 4, 150}, {2, 6, 8, 91}, {2, 4, 4, 150}},
            {{2, 4, 4, 60}, {2, 6, 8, 120}, {2, 4, 4, 60}, {2, 6, 8, 120}, {2, 6, 8, 60}},
        },
        [](Performance& performance, const std::vector<Passage>& song)
        {
            const double start = song[0].getSeconds(), end = start + song[1].getSeconds() / 2;
            const auto isInFirstBar = [&](double time) { return start <= time && time < end; };
            EXPECT_THAT(performance.play(0, getLength(song)), Each(Truly(isInFirstBar)));
        });
}

/// In these songs, a beat is always a half note. Some hosts count half notes, and other hosts count quarter notes.
/// HostTransport needs up to two bars to find out what the host counts, and may return wrong positions until then. Each
/// song is started at different places in the bar.
TEST(HostTransport, DetectsWithinTwoBarsHowTheHostCountsHalfNoteBeats)
{
    for (const double start : {0.0, 1.3, 1.55, 1.8})
        performAll({{{6, 2, 2, 120}}, {{6, 3, 2, 73}}},
                   [start](Performance& performance, const std::vector<Passage>& song)
                   {
                       const double bar = song[0].getSeconds() / song[0].bars;
                       const auto isEarly = [&](double time) { return time < (start + 2) * bar; };
                       EXPECT_THAT(performance.play(start * bar, getLength(song)), Each(Truly(isEarly))) << start;
                   });
}

TEST(HostTransport, ThePositionIsCorrectIfTheHostReportsBeatsButNoBars)
{
    const Host host{"beats", [](const Moment& now, ReportedPosition& told)
                    {
                        told.beat = now.beats + now.place * now.passage.beatUnit / 4;
                        told.bar = ReportedPosition::untold;
                    }};
    for (const Passage passage : {Passage{20, 4, 4, 120}, {20, 6, 8, 90}, {20, 7, 8, 120}})
    {
        const std::vector song{passage};
        Performance performance(host, song, 1024 / 48000.0);
        for (const double start : {0.0, 12.3, 4.0})
            EXPECT_THAT(performance.play(start, start + 5), IsEmpty()) << passage.beatsPerBar;
    }
}

TEST(HostTransport, MissingValuesAreNotInvented)
{
    HostTransport transport;
    for (const ReportedPosition told :
         {ReportedPosition{.time = 1, .beatsPerMinute = 120}, {.time = 1, .speed = 1, .bar = 3}})
        EXPECT_FALSE(transport.beginBlock(told, 1).hasPosition);
    EXPECT_EQ(transport.beginBlock({}, 1).bpm, 120);

    const ReportedPosition withoutUnit{.speed = 1, .bar = 1, .barBeat = 0, .beatsPerBar = 4, .beatUnit = 0};
    const auto position = transport.beginBlock(withoutUnit, 1);
    EXPECT_EQ(position.timeSigNumerator, 0);
    EXPECT_EQ(position.ppqPosition, 4);
}

TEST(HostTransport, KnowsWhetherTheHostContinuesWhereItHasStopped)
{
    const auto at = [](double time, double speed) { return ReportedPosition{.time = time, .speed = speed}; };
    HostTransport transport;
    EXPECT_FALSE(transport.beginBlock(at(0, 1), 8).hasContinued) << "first start";
    for (const auto& [start, isSamePlace] :
         {std::pair(8.0, true), {7.9, true}, {7.5, false}, {0.0, false}, {16.0, false}})
    {
        transport.beginBlock(at(0, 1), 8);
        // If the user jumps to another place during playback, the host stops for a moment. It may already report the
        // new place then.
        transport.beginBlock(at(start, 0), 1);
        transport.beginBlock({}, 1);
        EXPECT_EQ(transport.beginBlock(at(start, 1), 1).hasContinued, isSamePlace) << start;
        EXPECT_EQ(transport.beginBlock({}, 1).hasContinued, isSamePlace) << start;
    }

    EXPECT_FALSE(transport.beginBlock(at(18, 0), 1).isExport);
    EXPECT_FALSE(transport.beginBlock(at(30, 1), 10, true).hasContinued);
    EXPECT_TRUE(transport.beginBlock(at(40, 0), 1).isExport);
    EXPECT_FALSE(transport.beginBlock(at(40, 1), 10, true).hasContinued) << "the end of an export";
    transport.beginBlock(at(50, 0), 1);
    EXPECT_TRUE(transport.beginBlock(at(18, 1), 1).hasContinued) << "the place before the exports";
}

TEST(HostTransport, APositionThatIsReportedOnceAdvancesOnlyWhileTheHostPlays)
{
    HostTransport transport;
    EXPECT_EQ(transport.beginBlock({}, 0.5).bpm, 0.0);

    for (const double speed : {1.0, 0.0})
    {
        const auto told = transport.beginBlock(ReportedPosition{.speed = speed, .beat = 8, .beatsPerMinute = 90}, 2.0);
        EXPECT_EQ(told.ppqPosition, 8.0);
        EXPECT_TRUE(told.hasPosition);

        const auto expected = transport.beginBlock({}, 4.0);
        EXPECT_EQ(expected.ppqPosition, speed > 0 ? 11.0 : 8.0);
        EXPECT_TRUE(expected.hasPosition);
        EXPECT_EQ(transport.beginBlock({}, 1.0).ppqPosition, speed > 0 ? 17.0 : 8.0);
    }
}
