#include "Frontend/RunAndReport.h"

namespace Sampler
{

void reportFailure(std::string_view title, std::string_view text, std::source_location place) noexcept
{
    // A handler of the console that fails would otherwise be told of its own failure, without end.
    thread_local bool isReporting = false;
    if (std::exchange(isReporting, true))
        return;
    try
    {
        reportCurrentException(title, text, place);
    }
    catch (...)
    {
        // A fatal error, which is reported by now.
    }
    isReporting = false;
}

} // namespace Sampler
