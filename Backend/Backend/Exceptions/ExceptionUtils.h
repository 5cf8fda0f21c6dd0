// Turns exceptions into text for the console and the log.

#pragma once

#include <exception>
#include <string>

namespace Sampler::ExceptionUtils
{

/// The text of the exception and of every exception nested in it, outermost first.
std::string getWhat(const std::exception& exception);

/// `getWhat`, followed by the call stack of this call (not that of the throw).
std::string getWhatAndTrace(const std::exception& exception);

/// The call stack of the calling thread, one line for each frame.
std::string getCurrentStackTrace();

} // namespace Sampler::ExceptionUtils
