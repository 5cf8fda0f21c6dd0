/*
 * Checks the conversions in both directions, mostly with tables of inputs and expected results.
 * Two helpers wrap the functions for doubles: one returns the written text and also checks the
 * reported length, the other turns a refused text into an empty optional. A round trip with random
 * numbers then connects both directions.
 */
#include "runtime/velmo_number_text.h"

#include <gtest/gtest.h>

#include <cfloat>
#include <cmath>
#include <optional>
#include <random>
#include <string>

namespace
{

std::string written(double value)
{
    // Large enough for each double: the largest decimal exponent is 308, and the function asks for
    // 30 bytes more.
    char buffer[340];
    const int length = velmo_convert_double_to_string(buffer, sizeof buffer, value);
    // For infinity and NaN, the length must be 0 although the buffer contains a word.
    EXPECT_EQ(length, std::isfinite(value) ? std::string(buffer).size() : 0);
    return buffer;
}

std::optional<double> parsed(std::string_view text)
{
    double value = 0;
    return velmo_convert_string_to_double(text.data(), &value, text.size()) ? std::optional(value) : std::nullopt;
}

TEST(NumberText, WritesDoublesInFixedPoint)
{
    // Negative zero isn't less than 0 and loses its sign, while -1e-20 keeps it, although all its
    // decimals are zeros. The last two cases reach the 15th decimal, where 2/3 is rounded up.
    const std::pair<double, std::string> cases[] = {{120, "120"},
                                                    {0.5, "0.5"},
                                                    {-2.25, "-2.25"},
                                                    {0.1, "0.1"},
                                                    {0.003, "0.003"},
                                                    {0.0, "0"},
                                                    {-0.0, "0"},
                                                    {1e-20, "0"},
                                                    {-1e-20, "-0"},
                                                    {INFINITY, "Inf"},
                                                    {-INFINITY, "-Inf"},
                                                    {NAN, "NaN"},
                                                    {1e-15, "0.000000000000001"},
                                                    {2.0 / 3.0, "0.666666666666667"}};
    for (const auto& [value, text] : cases)
        EXPECT_EQ(written(value), text);
}

TEST(NumberText, RefusesABufferThatIsTooSmall)
{
    char buffer[330];
    // 120 has the exponent 2, so 32 bytes are required, although the text and its terminator take
    // only 4.
    EXPECT_EQ(velmo_convert_double_to_string(buffer, 31, 120), -1);
    EXPECT_EQ(velmo_convert_double_to_string(buffer, 32, 120), 3);
    EXPECT_EQ(velmo_convert_double_to_string(buffer, 329, 1e300), -1);
    EXPECT_EQ(velmo_convert_double_to_string(buffer, 330, 1e300), 301);
    EXPECT_EQ(velmo_convert_double_to_string(buffer, 3, INFINITY), -1);
    // "-120" and its terminator need 5 bytes.
    EXPECT_EQ(velmo_convert_int64_to_string(-120, buffer, 4), -1);
    EXPECT_EQ(velmo_convert_int64_to_string(-120, buffer, 5), 4);
    EXPECT_STREQ(buffer, "-120");
}

TEST(NumberText, ReadsDoubles)
{
    // Includes numbers outside the range of a double, which become 0 or infinity but still count
    // as valid. The last one has more digits than the mantissa can store.
    const std::pair<const char*, double> cases[] = {
        {" 1.5\t", 1.5},
        {"00012", 12},
        {".5", 0.5},
        {"+5.", 5},
        {"-1.25E+2", -125},
        {"1e-400", 0},
        {"1e400", INFINITY},
        {"1e99999999999", INFINITY},
        {"0e999", 0},
        {"0.1", 0.1},
        {"4.9e-324", 5e-324},
        {"1.7976931348623157e308", DBL_MAX},
        {"123456789012345678901234567890.5", 123456789012345678901234567890.5}};
    for (const auto& [text, value] : cases)
        EXPECT_EQ(parsed(text), value) << text;
    // Needs its own check, because -0.0 and 0.0 compare as equal.
    EXPECT_TRUE(std::signbit(*parsed("-0")));
    // The length ends the text, although more digits follow in memory.
    EXPECT_EQ(parsed(std::string_view("1234", 2)), 12);

    for (const char* text : {"", " ", "-", ".", "1.5x", "1e", "1e+", "e5", "1,5", "1 2", "+-1", "inf", "0x10"})
        EXPECT_EQ(parsed(text), std::nullopt) << text;
}

TEST(NumberText, DoublesSurviveTheRoundTrip)
{
    std::mt19937 random(1);
    for (int round = 0; round < 5000; ++round)
    {
        // Chooses the exponent at random, so that all magnitudes occur equally often. Every second
        // round stays below 10^6, where the decimals matter.
        const double value = std::pow(10.0, std::uniform_real_distribution(-5.0, round % 2 ? 6.0 : 308.0)(random));
        // The first part of the tolerance allows for the limit of 15 decimals, which dominates for
        // small numbers. The second part grows with the value, because a double has a limited
        // relative precision.
        ASSERT_NEAR(*parsed(written(value)), value, 1e-15 + value * DBL_EPSILON);
    }
}

TEST(NumberText, ReadsIntegersUpToTheirLimits)
{
    // Shows whether a refused text leaves the variable unchanged.
    constexpr int64_t untouched = 77;
    // "12\0x" has an explicit length, because a view of the bare literal would end at the zero.
    // 18446744073709551617 is 2^64 + 1, which would look like 1 if the overflow went unnoticed.
    const std::tuple<std::string_view, int, int64_t> cases[] = {{" +42", 0, 42},
                                                                {"-000000000000000000000007", 0, -7},
                                                                {"000", 0, 0},
                                                                {{"12\0x", 4}, 0, 12},
                                                                {"9223372036854775807", 0, INT64_MAX},
                                                                {"-9223372036854775808", 0, INT64_MIN},
                                                                {"9223372036854775808", 2, INT64_MAX},
                                                                {"-9223372036854775809", 1, untouched},
                                                                {"18446744073709551617", 1, untouched},
                                                                {"42 ", 1, untouched},
                                                                {"0x10", 1, untouched},
                                                                {"--1", 1, untouched},
                                                                {"", 1, untouched}};
    for (const auto& [text, result, expected] : cases)
    {
        int64_t value = untouched;
        EXPECT_EQ(velmo_convert_string_to_int64(text.data(), &value, text.size()), result) << text;
        EXPECT_EQ(value, expected) << text;
    }
}

} // namespace
