// An effect bus of an instrument, shown as a strip in the mixer.

#pragma once

#include "Backend/Model/Model.h"
#include "Backend/Model/Property.h"
#include "QvBackend/ModelTree/QvModelBubblingNode.h"

namespace Sampler
{

class ExtendedEngine;
class QvMicEffect;
class RendererModel;

/// It keeps its settings and has an effect in the renderer's chain. The renderer prepares that chain but passes no
/// audio through it, so no setting changes the sound. Message thread.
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

    /// The renderer may be null; otherwise it outlives the bus.
    QvMicFxModel(QvModelBubblingNode* instrument, RendererModel* instanceRenderer,
                 const ExtendedEngine& instanceEngine);
    /// Takes its effect out of the renderer's chain.
    ~QvMicFxModel() override;

    const std::string instanceId;
    Property<std::string> id;
    Property<FXType> fxType{FXType::none, [this](FXType value) { setFxTypeExt(value); }};

    /// dB.
    Property<float> volume{0.0f, [this](float value) { setVolumeExt(value); }};
    /// -100 to 100.
    Property<float> balance;
    Property<bool> bypassed{false, [this](bool value) { setBypassedExt(value); }};
    Property<bool> solo{false, [this](bool value) { setSoloExt(value); }};
    Property<bool> bypassedBySolo;
    /// A position in getOutputBusNames(), and the id of a bus that it sends into.
    Property<int> output;
    Property<std::string> outputFXId;

    /// Keeps its value unless the type is convolution.
    Property<int> convolutionLoadedIRIndex{0, [this](int value) { setConvolutionLoadedIRIndexExt(value); }};
    Property<double> convolutionDry, convolutionWet, convolutionLength, convolutionPredelay, convolutionStereoImage;

    Property<bool> delaySync{true}, delayPingPong;
    Property<double> delayMix, delaySyncTempo, delayLengthInMS, delayFeedback, delayLoCut, delayHiCut;

    /// Case matters; none for an unknown name.
    static FXType getFXTypeByString(std::string_view name);
    /// Ignores an unknown name.
    void setFxType(std::string_view name);
    std::string getFxTypeName() const;

    // These neither compare nor notify.
    void setFxTypeExt(FXType type);
    void setVolumeExt(float value);
    void setBypassedExt(bool value);
    void setSoloExt(bool value);
    void setConvolutionLoadedIRIndexExt(int index);

    /// Puts the effect at that position of the renderer's chain. Without a renderer nothing happens.
    void setIndex(int position);
    /// -1 while it is in no chain.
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
