// The root of the exceptions that models, files and the user interface throw.

#pragma once

#include <cstdint>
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

/// What `BackendError` and `FrontendError` share: where they were thrown, and why.
class TracedError : public Error
{
public:
    const std::string& getSourceFile() const noexcept { return sourceFile; }
    std::uint32_t getLine() const noexcept { return line; }
    /// The general statement of the failure.
    const std::string& getTitle() const noexcept { return title; }
    /// The particular cause.
    const std::string& getMessage() const noexcept { return message; }
    /// The call stack at construction; a copy keeps it.
    const std::string& getStackTrace() const noexcept { return stackTrace; }

protected:
    TracedError(const std::string& what, const std::string& errorFile, std::uint32_t errorLine,
                const std::string& errorTitle, const std::string& errorMessage, bool isFatalError);

private:
    std::string sourceFile;
    std::uint32_t line;
    std::string title;
    std::string message;
    std::string stackTrace;
};

} // namespace Sampler
