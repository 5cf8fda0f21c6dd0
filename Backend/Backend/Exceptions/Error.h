// The base classes of all exceptions that the backend and the user interface define.

#pragma once

#include <source_location>
#include <stdexcept>
#include <string>

namespace Sampler
{

class Error : public std::runtime_error
{
public:
    explicit Error(const std::string& what, bool isFatalError = false) : std::runtime_error(what), fatal(isFatalError)
    {
    }

    /// Returns true if code that catches this error must rethrow it after reporting it. Other errors are only reported.
    bool isFatal() const noexcept { return fatal; }

private:
    bool fatal;
};

/// The base class of `BackendError` and `FrontendError`. It stores a title, a message, and the place in the source code
/// where the exception was created.
class PlacedError : public Error
{
public:
    const std::source_location& getPlace() const noexcept { return place; }
    /// Says what failed, such as "The REST call failed."
    const std::string& getTitle() const noexcept { return title; }
    /// Says why it failed, such as "The returned response was HTML."
    const std::string& getMessage() const noexcept { return message; }

protected:
    PlacedError(const std::string& what, const std::string& errorTitle, const std::string& errorMessage,
                bool isFatalError, const std::source_location& errorPlace)
        : Error(what, isFatalError), place(errorPlace), title(errorTitle), message(errorMessage)
    {
    }

private:
    std::source_location place;
    std::string title;
    std::string message;
};

} // namespace Sampler
