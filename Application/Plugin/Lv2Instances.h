// What the entry knows of each of JUCE's instances.

#pragma once

#include "BlockLengthOption.h"
#include "Lv2PlayHead.h"

#include <lv2/core/lv2.h>

#include <atomic>
#include <memory>
#include <mutex>

namespace Sampler
{
class QvSamplerAudioProcessor;
}

struct Lv2Instance
{
    const BlockLengthOption blockLength;
    Lv2PlayHead playHead;
    /// That of a stored state.
    const LV2_URID textType;
    Sampler::QvSamplerAudioProcessor* processor = nullptr;
    /// The host's, for the next block.
    const LV2_Atom_Sequence* events = nullptr;
};

/// By JUCE's handles, which its other functions and the editor need as they are.
class Lv2Instances
{
public:
    void add(LV2_Handle handle, std::unique_ptr<Lv2Instance> instance);
    std::unique_ptr<Lv2Instance> remove(LV2_Handle handle);

    /// Any thread, for an instance that the host holds: no locks.
    Lv2Instance& get(LV2_Handle handle) const { return *find(handle)->instance; }

private:
    /// Used again, and never freed: somebody may be walking past.
    struct Place
    {
        std::atomic<LV2_Handle> handle{nullptr};
        std::unique_ptr<Lv2Instance> instance;
        Place* next = nullptr;
    };

    Place* find(LV2_Handle handle) const;

    std::mutex changes;
    std::atomic<Place*> first{nullptr};
};
