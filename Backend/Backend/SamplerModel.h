// The base of the root model of one plug-in instance. It owns the instance's engine bridge, which therefore outlives
// every member of the subclass.

#pragma once

#include "Backend/Model/Model.h"
#include "Backend/Model/Undoable.h"
#include "ExtendedEngine.h"

#include <string>

namespace juce
{
class AudioDeviceManager;
}

namespace Sampler
{

class SamplerModel : public Model, public Undoable
{
public:
    SamplerModel(juce::UndoManager& instanceUndoManager, bool standalone)
        : Undoable(instanceUndoManager), runAsStandalone(standalone)
    {
    }

    bool isRunAsStandalone() const { return runAsStandalone; }

    /// The stand-alone application's; null in a plug-in, even if the host's application object has one.
    juce::AudioDeviceManager* getAudioDeviceManager() const;

    ExtendedEngine& getEngine() { return engine; }

    /// The whole state of the instance.
    virtual std::string serialize() { return {}; }
    virtual void deserialize(const std::string&) {}

    /// The MIDI channel, 1 to 16, for a new instrument.
    virtual int getFreeMIDIChannel() = 0;

private:
    ExtendedEngine engine;
    const bool runAsStandalone;
};

} // namespace Sampler
