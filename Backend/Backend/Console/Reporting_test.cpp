#include "Backend/Console/Reporting.h"

#include "Backend/Console/testing/ReportRecorder.h"
#include "Backend/Exceptions/BackendError.h"

#include <gmock/gmock.h>

namespace Sampler
{
namespace
{

using enum ConsoleMessageSeverity;

auto isReport(ConsoleMessageSeverity severity, const std::string& detail)
{
    return testing::AllOf(testing::Field(&ConsoleMessage::severity, severity),
                          testing::Field(&ConsoleMessage::detail, detail));
}

TEST(Reporting, RunGuardedReportsEverythingAndRethrowsOnlyFatalErrors)
{
    const test::ReportRecorder recorder;

    EXPECT_TRUE(runGuarded("T", "X", [] {}));
    EXPECT_FALSE(runGuarded("T", "X", [] { throw BackendError("mild"); }));
    EXPECT_FALSE(runGuarded("T", "X", [] { throw std::logic_error("standard"); }));
    EXPECT_FALSE(runGuarded("T", "X", [] { throw 5; }));
    EXPECT_THROW(runGuarded("T", "X", [] { throw BackendError("", "grave", true); }), BackendError);

    EXPECT_THAT(recorder.messages(),
                testing::ElementsAre(isReport(ERROR, "mild\n"), isReport(ERROR, "standard"),
                                     isReport(ERROR, "Unknown error."), isReport(FATAL, "grave\n")));
}

TEST(Reporting, AReportNamesItsCaller)
{
    const test::ReportRecorder recorder;
    const auto line = __LINE__ + 1u;
    runGuarded("T", "X", [] { throw 5; });

    EXPECT_THAT(recorder.messages().at(0).sourceFile,
                testing::AllOf(testing::EndsWith("Backend/Backend/Console/Reporting_test.cpp"),
                               testing::Not(testing::StartsWith("/"))));
    EXPECT_EQ(recorder.messages().at(0).line, line);
}

TEST(Reporting, HeldReportsArriveInOrderWhenTheOutermostHoldEnds)
{
    const test::ReportRecorder recorder;
    {
        const ReportHold outer;
        report(ERROR, "T", "X", "first");
        {
            const ReportHold inner;
            report(FATAL, "T", "X", "second");
        }
        EXPECT_TRUE(recorder.messages().empty());
    }
    EXPECT_THAT(recorder.messages(), testing::ElementsAre(isReport(ERROR, "first"), isReport(FATAL, "second")));
}

} // namespace
} // namespace Sampler
