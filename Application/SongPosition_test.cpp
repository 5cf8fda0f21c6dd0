#include "SongPosition.h"

#include <gtest/gtest.h>

#include <cmath>

using Sampler::SongPosition;
using Fields = SongPosition::Fields;

namespace
{

constexpr double rate = 48000;

struct Signature
{
    double beatsPerBar, beatUnit;
};

/// The fields in which each host tells a position, given in quarter notes.
struct HostKind
{
    const char* name;
    void (*tell)(double quarters, const Signature& signature, Fields& fields);
};

constexpr HostKind hosts[] = {
    {"Ardour",
     [](double quarters, const Signature& signature, Fields& fields)
     {
         const double beats = std::floor(quarters * signature.beatUnit / 4);
         const double rest = std::floor((quarters - beats * 4 / signature.beatUnit) * 1920) / 1920;
         fields.bar = std::floor(beats / signature.beatsPerBar);
         fields.barBeat = beats - fields.bar * signature.beatsPerBar + rest;
     }},
    {"as LV2 defines it",
     [](double quarters, const Signature& signature, Fields& fields)
     {
         const double beats = quarters * signature.beatUnit / 4;
         fields.bar = std::floor(beats / signature.beatsPerBar);
         fields.barBeat = beats - fields.bar * signature.beatsPerBar;
     }},
    {"JUCE",
     [](double quarters, const Signature& signature, Fields& fields)
     {
         const double barLength = signature.beatsPerBar * 4 / signature.beatUnit;
         fields.bar = std::floor(quarters / barLength);
         fields.barBeat = quarters - fields.bar * barLength;
         fields.beat = quarters;
     }},
    {"beats only", [](double quarters, const Signature& signature, Fields& fields)
     { fields.beat = quarters * signature.beatUnit / 4; }},
};

} // namespace

TEST(SongPosition, IsRightForEveryHostAndSignatureAlsoAfterAJump)
{
    for (const auto& host : hosts)
        for (const Signature signature : {Signature{4, 4}, {6, 8}, {7, 8}, {3, 4}})
            for (const double beatsPerMinute : {120.0, 90.0})
            {
                SongPosition position(rate);
                for (const double start : {0.0, 12.3, 4.0})
                    for (double second = start; second < start + 5; second += 1024 / rate)
                    {
                        const double quarters = second * beatsPerMinute / 60;
                        Fields fields{.frame = second * rate,
                                      .beatsPerBar = signature.beatsPerBar,
                                      .beatUnit = signature.beatUnit,
                                      .beatsPerMinute = beatsPerMinute};
                        host.tell(quarters, signature, fields);
                        ASSERT_NEAR(position.read(fields).value_or(-1), quarters, 0.001)
                            << host.name << ", " << signature.beatsPerBar << "/" << signature.beatUnit;
                    }
            }
}

TEST(SongPosition, AJumpAcrossAChangeOfTempoKeepsTheHostsWay)
{
    SongPosition position(rate);
    Fields fields{.frame = 0, .beatsPerBar = 6, .beatUnit = 8, .beatsPerMinute = 120};
    for (double quarters = 0; quarters < 3; quarters += 0.05)
    {
        fields.frame = quarters / 2 * rate;
        hosts[1].tell(quarters, {6, 8}, fields);
        position.read(fields);
    }
    hosts[1].tell(22.25, {6, 8}, fields);
    EXPECT_NEAR(position.read(fields).value_or(0), 22.25, 1e-6);
}

TEST(SongPosition, IsNotMadeUp)
{
    SongPosition position(rate);
    EXPECT_FALSE(position.read({.frame = 48000, .beatsPerMinute = 120}));
    EXPECT_FALSE(position.read({.frame = 48000, .bar = 3, .beatsPerBar = 4, .beatUnit = 4, .beatsPerMinute = 120}));
    EXPECT_EQ(position.read({.beat = 7}), 7.0);
}
