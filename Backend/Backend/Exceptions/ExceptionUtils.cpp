#include "Backend/Exceptions/ExceptionUtils.h"

#include "EngineError.h"

namespace Sampler::ExceptionUtils
{

std::string getWhat(const std::exception& exception)
{
    const std::string what = exception.what();

    // A `std::nested_exception` that was created outside of a `catch` block is empty. Calling rethrow_nested() on it
    // would end the program.
    const auto* holder = dynamic_cast<const std::nested_exception*>(&exception);
    if (holder == nullptr || holder->nested_ptr() == nullptr)
        return what;

    try
    {
        holder->rethrow_nested();
    }
    catch (const std::exception& nested)
    {
        return what + "\nnested: " + getWhat(nested);
    }
    catch (...)
    {
        return what + "\nSome nested object that is not an std::exception";
    }
}

std::string getWhatAndTrace(const std::exception& exception)
{
    return getWhat(exception) + "\nCurrent stacktrace:\n" + getStackTrace();
}

} // namespace Sampler::ExceptionUtils
