// "Model": the instance, as a performance script sees it. docs/scripting.md lists its functions.

#pragma once

#include "QvBackend/Scripting/ScriptObject.h"

#include <memory>

namespace Sampler
{

class QvInstrumentModel;
class QvSamplerModel;

/// Each instrument's engine holds one. A global can keep it beyond its instrument, but not beyond the sampler model.
/// Its functions run on the script's thread, and never wait for the MIDI mutex.
class SamplerModelJAVASCRIPTObject : public juce::DynamicObject
{
public:
    using Function = ScriptFunction<SamplerModelJAVASCRIPTObject>;

    SamplerModelJAVASCRIPTObject(QvSamplerModel& samplerModel, std::weak_ptr<QvInstrumentModel> ownInstrument);

    /// Null while the instrument isn't in the instance's list.
    std::shared_ptr<QvInstrumentModel> findOwner() const;

    QvSamplerModel& sampler;

private:
    static std::span<const Function> getInstrumentFunctions();
    static std::span<const Function> getArticulationFunctions();
    static std::span<const Function> getMidiFunctions();

    const std::weak_ptr<QvInstrumentModel> owner;
};

} // namespace Sampler
