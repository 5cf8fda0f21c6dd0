// Tells of what goes wrong in the renderer where there is no caller to throw to.

#pragma once

#include <string>

namespace Sampler
{

/// One record of the process's log, at the severity error.
void logRenderError(const std::string& text);

/// Belongs to the render thread. A failure that comes back in every block is told only once.
class RenderFailures
{
public:
    /// Only inside a `catch` block. The message thread logs a standard exception, and reports any other.
    void noteCurrentException();

private:
    std::string lastText;
    bool hasReportedUnknown = false;
};

} // namespace Sampler
