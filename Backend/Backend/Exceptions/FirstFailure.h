// For steps that don't depend on each other: one that fails keeps none of the others from running.

#pragma once

#include <exception>
#include <utility>

namespace Sampler
{

class FirstFailure
{
public:
    /// Holds back a standard exception.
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

    /// Does nothing when no step has failed.
    void rethrow() const
    {
        if (first)
            std::rethrow_exception(first);
    }

private:
    std::exception_ptr first;
};

/// Takes the step with every element, and throws the first failure in the end.
template <typename Elements, typename Step>
void runForAll(const Elements& elements, Step step)
{
    FirstFailure failure;
    for (const auto& element : elements)
        failure.run([&] { step(element); });
    failure.rethrow();
}

} // namespace Sampler
