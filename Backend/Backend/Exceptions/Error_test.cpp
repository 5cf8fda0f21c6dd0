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

TEST(Error, TheWhatFunctionReturnsTheMessageBeforeTheTitle)
{
    EXPECT_STREQ(BackendError("T", "M").what(), "M\nT");
    EXPECT_STREQ(BackendError("M").what(), "M\n");
}

TEST(Error, ReportsTheSourceFileAndLineWhereItWasCreated)
{
    struct Inheriting : BackendError
    {
        using BackendError::BackendError;
    };

    const Inheriting error("T", "M");
    EXPECT_THAT(error.getPlace().file_name(), testing::EndsWith("Error_test.cpp"));
    EXPECT_EQ(error.getPlace().line(), __LINE__ - 2u);
    const auto line = std::to_string(__LINE__ + 1);
    EXPECT_THAT(FrontendError("T", "M").what(), testing::AllOf(testing::StartsWith("M\nT\nFile: \""),
                                                               testing::EndsWith("Error_test.cpp\" Line: " + line)));
}

TEST(ExceptionUtils, GetWhatListsNestedExceptionsOutermostFirst)
{
    EXPECT_EQ(ExceptionUtils::getWhat(nest(nest(std::logic_error("c"), "b"), "a")), "a\nnested: b\nnested: c");
    EXPECT_EQ(ExceptionUtils::getWhat(nest(5, "a")), "a\nSome nested object that is not an std::exception");
    EXPECT_THAT(ExceptionUtils::getWhatAndTrace(std::logic_error("a")),
                testing::StartsWith("a\nCurrent stacktrace:\n\""));
}

TEST(ExceptionUtils, GetWhatAcceptsAnEmptyNestedException)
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
