#include "Backend/Exceptions/BackendError.h"
#include "Backend/Exceptions/ExceptionUtils.h"
#include "Backend/Exceptions/FrontendError.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

template <typename Inner>
auto nest(const Inner& inner, const std::string& what)
{
    struct Nesting : std::runtime_error, std::nested_exception
    {
        using std::runtime_error::runtime_error;
    };

    try
    {
        throw inner;
    }
    catch (...)
    {
        return Nesting(what);
    }
}

TEST(Error, WhatPutsTheMessageBeforeTheTitle)
{
    EXPECT_STREQ(BackendError("F", 7, "T", "M").what(), "M\nT");
    EXPECT_STREQ(BackendError("M").what(), "M\n");
    EXPECT_STREQ(FrontendError("F", 7, "T", "M").what(), "M\nT\nFile: \"F\" Line: 7");
}

TEST(Error, ACopyKeepsTheFlagAndTheStackOfTheOriginal)
{
    const BackendError original("F", 7, "T", "M", true);
    const BackendError copy = original;

    EXPECT_TRUE(copy.isFatal());
    EXPECT_FALSE(BackendError("M").isFatal());
    EXPECT_THAT(original.getStackTrace(), testing::HasSubstr(" 1# "));
    EXPECT_EQ(copy.getStackTrace(), original.getStackTrace());
}

TEST(ExceptionUtils, GetWhatFollowsTheChainOutermostFirst)
{
    EXPECT_EQ(ExceptionUtils::getWhat(nest(nest(std::logic_error("c"), "b"), "a")), "a\nnested: b\nnested: c");
    EXPECT_EQ(ExceptionUtils::getWhat(nest(5, "a")), "a\nSome nested object that is not an std::exception");
    EXPECT_THAT(ExceptionUtils::getWhatAndTrace(std::logic_error("a")),
                testing::StartsWith("a\nCurrent stacktrace:\n 0# "));
}

TEST(ExceptionUtils, GetWhatSurvivesAHolderThatHoldsNothing)
{
    try
    {
        std::throw_with_nested(std::runtime_error("alone"));
    }
    catch (const std::exception& exception)
    {
        EXPECT_EQ(ExceptionUtils::getWhat(exception), "alone");
    }
}

} // namespace
} // namespace Sampler
