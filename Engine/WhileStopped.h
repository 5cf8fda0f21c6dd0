// Changes that the engine accepts only while it is stopped.

#pragma once

#include "Engine.h"

#include <mutex>

namespace Sampler
{

/// Ends every sounding note. The engine runs afterwards, whether or not the change succeeds.
template <typename Change>
void whileStopped(Engine& engine, Change change)
{
    // Held from the stop to the start, or a render would start the engine in between.
    const std::lock_guard bridge(engine);
    engine.stop();
    try
    {
        change();
    }
    catch (...)
    {
        engine.start();
        throw;
    }
    if (!engine.isRunning())
        engine.start();
}

} // namespace Sampler
