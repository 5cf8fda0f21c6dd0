// The base class of the root model, which represents one instance of the player: a plug-in on a track, or the
// stand-alone application. It owns the engine. So the engine still exists while the members of the subclass are
// destroyed.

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

    /// Returns the device manager of the stand-alone application. Returns null in a plug-in, because there the host
    /// manages the audio devices.
    juce::AudioDeviceManager* getAudioDeviceManager() const;

    ExtendedEngine& getEngine() { return engine; }

    /// Returns the whole state of the instance as text. deserialize() restores it.
    virtual std::string serialize() { return {}; }
    virtual void deserialize(const std::string&) {}

    /// Returns the best MIDI channel for a new instrument, from 1 to 16: the one that the fewest instruments use.
    virtual int getFreeMIDIChannel() = 0;

private:
    ExtendedEngine engine;
    const bool runAsStandalone;
};

} // namespace Sampler
