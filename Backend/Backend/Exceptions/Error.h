// The root of the exceptions that models, files and the user interface throw.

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

    /// A handler reports a fatal error and then rethrows it; after any other it carries on.
    bool isFatal() const noexcept { return fatal; }

private:
    bool fatal;
};

/// What `BackendError` and `FrontendError` share: where they were made, and why.
class PlacedError : public Error
{
public:
    const std::source_location& getPlace() const noexcept { return place; }
    /// The general statement of the failure.
    const std::string& getTitle() const noexcept { return title; }
    /// The particular cause.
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
