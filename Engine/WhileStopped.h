// Changes that the engine accepts only while it is stopped.

#pragma once

#include "Engine.h"

#include <mutex>

namespace Sampler
{

/// Runs the change and then `restart`, also when the change fails.
template <typename Change, typename Restart>
void changeAndRestart(Change change, Restart restart)
{
    try
    {
        change();
    }
    catch (...)
    {
        restart();
        throw;
    }
    restart();
}

/// Ends every sounding note. The engine runs afterwards, whether or not the change succeeds.
template <typename Change>
void whileStopped(Engine& engine, Change change)
{
    // Held from the stop to the start, or a render would start the engine in between.
    const std::lock_guard bridge(engine);
    engine.stop();
    changeAndRestart(change, [&] { engine.start(); });
}

/// The same for a change of buses, through which notes and pedals hold.
template <typename Change>
void whilePaused(Engine& engine, Change change)
{
    const std::lock_guard bridge(engine);
    const std::uint32_t theme = engine.pause();
    changeAndRestart(change, [&] { engine.resume(theme); });
}

} // namespace Sampler
