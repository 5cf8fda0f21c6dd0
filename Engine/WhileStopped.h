// Helps to make changes that the engine accepts only while it's stopped.

#pragma once

#include "Engine.h"

#include <mutex>

namespace Sampler
{

/// Calls `change` and then `restart`, even if `change` throws.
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

/// Stops the engine, makes the change, and starts the engine again, even if the change fails. All notes end.
template <typename Change>
void whileStopped(Engine& engine, Change change)
{
    // Hold the lock until the engine has started again, so that no other thread renders in between.
    const std::lock_guard bridge(engine);
    engine.stop();
    changeAndRestart(change, [&] { engine.start(); });
}

/// Like whileStopped(), but notes and pedals are still held afterwards. Use this to change buses.
template <typename Change>
void whilePaused(Engine& engine, Change change)
{
    const std::lock_guard bridge(engine);
    const std::uint32_t theme = engine.pause();
    changeAndRestart(change, [&] { engine.resume(theme); });
}

} // namespace Sampler
