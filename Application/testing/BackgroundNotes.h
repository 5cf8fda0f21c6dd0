// For tests: an audio thread that plays while a test works the editor.

#pragma once

#include <atomic>
#include <thread>

namespace Sampler
{
class QvSamplerModel;
}

namespace test
{

/// Renders the model on a thread of its own, and strikes the key again and again. Nothing else may render meanwhile.
class BackgroundNotes
{
public:
    /// Returns when the first block has been rendered.
    explicit BackgroundNotes(Sampler::QvSamplerModel& model, int key = 60, int channel = 1);

    int getBlockCount() const { return blockCount; }

private:
    std::atomic<int> blockCount = 0;
    std::jthread thread;
};

} // namespace test
