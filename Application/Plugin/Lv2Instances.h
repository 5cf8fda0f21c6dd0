// The data that Lv2Entry.cpp stores for each instance of the plug-in.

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
    /// The LV2 type of texts in a saved state.
    const LV2_URID textType;
    Sampler::QvSamplerAudioProcessor* processor = nullptr;
    /// The MIDI events and song positions that the host has sent for the next block. May be null.
    const LV2_Atom_Sequence* events = nullptr;
};

/// Finds the data of an instance by its LV2 handle. A handle points to an object of JUCE, so it can't contain our data.
class Lv2Instances
{
public:
    void add(LV2_Handle handle, std::unique_ptr<Lv2Instance> instance);
    std::unique_ptr<Lv2Instance> remove(LV2_Handle handle);

    /// Can be called on any thread, as long as the instance exists. Doesn't lock.
    Lv2Instance& get(LV2_Handle handle) const { return *find(handle)->instance; }

private:
    /// An element of a linked list. Elements are reused but never deleted, because another thread may be searching the
    /// list.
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
