// Converts exceptions to text for the console and the log file.

#pragma once

#include <exception>
#include <string>

namespace Sampler::ExceptionUtils
{

/// Returns the text of the exception and of all exceptions that are nested in it, beginning with the outermost one.
std::string getWhat(const std::exception& exception);

/// Returns the result of `getWhat`, followed by the current call stack. This isn't the call stack of the `throw`
/// statement.
std::string getWhatAndTrace(const std::exception& exception);

} // namespace Sampler::ExceptionUtils
