#include "Frontend/RunAndReport.h"

namespace Sampler
{

void reportFailure(std::string_view title, std::string_view text, std::source_location place) noexcept
{
    // An error message calls the listeners of the console. If a listener fails, don't report this error, because the
    // new message would call the same listener again, without end.
    thread_local bool isReporting = false;
    if (std::exchange(isReporting, true))
        return;
    try
    {
        reportCurrentException(title, text, place);
    }
    catch (...)
    {
        // reportCurrentException() has reported a fatal error, and then rethrown it. Ignore it here, because this
        // function must not throw exceptions.
    }
    isReporting = false;
}

} // namespace Sampler
