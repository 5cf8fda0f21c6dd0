// For tests: plays notes on an audio thread, while the test uses the editor.

#pragma once

#include <atomic>
#include <thread>

namespace Sampler
{
class QvSamplerModel;
}

namespace test
{

/// Plays the same key again and again. As long as this object exists, don't render audio with the same model on another
/// thread.
class BackgroundNotes
{
public:
    /// Returns after the first block was rendered.
    explicit BackgroundNotes(Sampler::QvSamplerModel& model, int key = 60, int channel = 1);

    int getBlockCount() const { return blockCount; }

private:
    std::atomic<int> blockCount = 0;
    std::jthread thread;
};

} // namespace test
