#include "testing/GatedReader.h"

#include <string_view>
#include <utility>

namespace test
{
namespace
{
/// The object whose `openWhenReleased` is called. This function gets no user data, so it needs a global pointer.
GatedReader* current = nullptr;
} // namespace

GatedReader::GatedReader()
{
    current = this;
}

GatedReader::~GatedReader()
{
    current = nullptr;
}

void GatedReader::install(Sampler::EngineBase& engine)
{
    open = std::exchange(engine.getDataReaderProvider()->getFunctions()->open, openWhenReleased);
}

void GatedReader::shut(std::string pathEnding)
{
    const std::lock_guard lock(mutex);
    blockedEnding = std::move(pathEnding);
    released.notify_all();
}

void GatedReader::release()
{
    shut("");
}

bool GatedReader::isBlockingThread() const
{
    const std::lock_guard lock(mutex);
    return waiting > 0;
}

bool GatedReader::openWhenReleased(void* instance, const char* path)
{
    GatedReader& gate = *current;
    {
        std::unique_lock lock(gate.mutex);
        ++gate.waiting;
        gate.released.wait(
            lock, [&] { return gate.blockedEnding.empty() || !std::string_view(path).ends_with(gate.blockedEnding); });
        --gate.waiting;
    }
    return gate.open(instance, path);
}

} // namespace test
