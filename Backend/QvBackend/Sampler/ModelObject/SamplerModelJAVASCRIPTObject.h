// The script object "Model". Performance scripts use it to control the player and its instruments. docs/scripting.md
// lists its functions.

#pragma once

#include "QvBackend/Scripting/ScriptObject.h"

#include <memory>

namespace Sampler
{

class QvInstrumentModel;
class QvSamplerModel;

/// Each instrument has an object of this class, which its scripts can use. A script can store the object in a global
/// variable, which all instruments share. So the object may outlive its instrument, but not the sampler model. The
/// functions run on the thread of the script, and never wait for the MIDI mutex.
class SamplerModelJAVASCRIPTObject : public juce::DynamicObject
{
public:
    using Function = ScriptFunction<SamplerModelJAVASCRIPTObject>;

    SamplerModelJAVASCRIPTObject(QvSamplerModel& samplerModel, std::weak_ptr<QvInstrumentModel> ownInstrument);

    /// Returns the instrument whose scripts use this object, or null if the instrument isn't in `sampler.instruments`.
    std::shared_ptr<QvInstrumentModel> findOwner() const;

    QvSamplerModel& sampler;

private:
    static std::span<const Function> getInstrumentFunctions();
    static std::span<const Function> getArticulationFunctions();
    static std::span<const Function> getMidiFunctions();

    const std::weak_ptr<QvInstrumentModel> owner;
};

} // namespace Sampler
