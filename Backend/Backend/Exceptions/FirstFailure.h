// Runs several independent steps. If a step fails, the others run anyway, and the first exception is thrown at the end.

#pragma once

#include <exception>
#include <utility>

namespace Sampler
{

class FirstFailure
{
public:
    /// Runs the step. If it is the first step that throws a `std::exception`, stores the exception for rethrow().
    template <typename Step>
    void run(Step&& step)
    {
        try
        {
            std::forward<Step>(step)();
        }
        catch (const std::exception&)
        {
            if (!first)
                first = std::current_exception();
        }
    }

    /// Throws the exception of the first step that failed. Does nothing if all steps succeeded.
    void rethrow() const
    {
        if (first)
            std::rethrow_exception(first);
    }

private:
    std::exception_ptr first;
};

/// Calls `step` for every element, even if some of the calls fail. Then throws the first exception, if there was one.
template <typename Elements, typename Step>
void runForAll(const Elements& elements, Step step)
{
    FirstFailure failure;
    for (const auto& element : elements)
        failure.run([&] { step(element); });
    failure.rethrow();
}

} // namespace Sampler
