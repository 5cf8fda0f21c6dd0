// An effect bus of an instrument. The mixer shows it as a strip.

#pragma once

#include "Backend/Model/Model.h"
#include "Backend/Model/Property.h"
#include "QvBackend/ModelTree/QvModelBubblingNode.h"

namespace Sampler
{

class ExtendedEngine;
class QvMicEffect;
class RendererModel;

/// Stores the settings of an effect bus, so that the mixer can show them. Also adds an effect to the renderer's list of
/// effects. But the renderer doesn't process any audio with these effects, so the settings don't change the sound.
///
/// Message thread only.
class QvMicFxModel : public Model, public std::enable_shared_from_this<QvMicFxModel>, public QvModelBubblingNode
{
public:
    enum class FXType
    {
        none,
        convolution,
        delay,
        reverb,
        distortion,
        chorus
    };

    /// `instanceRenderer` may be null. Otherwise, it must outlive this object.
    QvMicFxModel(QvModelBubblingNode* instrument, RendererModel* instanceRenderer,
                 const ExtendedEngine& instanceEngine);
    /// Removes the effect from the renderer's chain.
    ~QvMicFxModel() override;

    const std::string instanceId;
    Property<std::string> id;
    Property<FXType> fxType{FXType::none, [this](FXType value) { setFxTypeExt(value); }};

    /// In dB.
    Property<float> volume{0.0f, [this](float value) { setVolumeExt(value); }};
    /// A value from -100 to 100.
    Property<float> balance;
    Property<bool> bypassed{false, [this](bool value) { setBypassedExt(value); }};
    Property<bool> solo{false, [this](bool value) { setSoloExt(value); }};
    Property<bool> bypassedBySolo;
    /// `output` is an index into the list that getOutputBusNames() returns. `outputFXId` is the id of another effect
    /// bus that also gets the signal.
    Property<int> output;
    Property<std::string> outputFXId;

    /// Can only be changed while the type is `convolution`.
    Property<int> convolutionLoadedIRIndex{0, [this](int value) { setConvolutionLoadedIRIndexExt(value); }};
    Property<double> convolutionDry, convolutionWet, convolutionLength, convolutionPredelay, convolutionStereoImage;

    Property<bool> delaySync{true}, delayPingPong;
    Property<double> delayMix, delaySyncTempo, delayLengthInMS, delayFeedback, delayLoCut, delayHiCut;

    /// Returns `none` if the name is unknown. Names are case-sensitive.
    static FXType getFXTypeByString(std::string_view name);
    /// Does nothing if the name is unknown.
    void setFxType(std::string_view name);
    std::string getFxTypeName() const;

    // These functions don't check whether the value has changed, and don't notify listeners.
    void setFxTypeExt(FXType type);
    void setVolumeExt(float value);
    void setBypassedExt(bool value);
    void setSoloExt(bool value);
    void setConvolutionLoadedIRIndexExt(int index);

    /// Moves the effect to this position in the renderer's chain. Does nothing if there is no renderer.
    void setIndex(int position);
    /// Returns -1 if the effect isn't in a chain.
    int getIndex() const { return chainPosition; }
    QvMicEffect& getEffect() const { return *effect; }

    const std::string& getInstanceId() const { return instanceId; }
    std::vector<std::string> getOutputBusNames() const;
    double getAmplitudeEnvelope() const;

private:
    void leaveChain();

    RendererModel* const renderer;
    const ExtendedEngine& engine;
    const std::unique_ptr<QvMicEffect> effect;
    int chainPosition = -1;
    int acceptedIRIndex = 0;
};

} // namespace Sampler
