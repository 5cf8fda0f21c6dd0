// Reports errors that happen on the render thread, where no caller can catch them.

#pragma once

#include <string>

namespace Sampler
{

void logRenderError(const std::string& text);

/// Only used on the render thread. If an error occurs again in each block, it is reported only once.
class RenderFailures
{
public:
    /// Call this only inside a `catch` block. Standard exceptions are written to the log. Other exceptions are reported
    /// to the user. The message thread does both.
    void recordCurrentException();

private:
    std::string lastText;
    bool hasReportedUnknown = false;
};

} // namespace Sampler
