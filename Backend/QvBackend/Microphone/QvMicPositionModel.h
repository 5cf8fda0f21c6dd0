// One recorded perspective of an instrument, with its mixer settings.

#pragma once

#include "QvBackend/Microphone/QvAdaptiveLegatoModel.h"
#include "QvBackend/ModelTree/QvModelBubblingNode.h"
#include "QvBackend/Patch/QvPatchSet.h"

namespace Sampler
{

/// It has one patch for each articulation and pushes its settings into them. Message thread.
class QvMicPositionModel : public Model,
                           public std::enable_shared_from_this<QvMicPositionModel>,
                           public QvModelBubblingNode
{
public:
    QvMicPositionModel(QvModelBubblingNode* instrument, QvPatchContainer& container);

    const std::string instanceId;
    QvPatchSet patchSet;

    /// The library's key for the position.
    Property<std::string> id{{}, [this](const std::string& value) { pushId(value); }};
    Property<std::string> title{{}, [this](const std::string& value) { pushTitle(value); }};
    Property<int> sortIndex;
    /// The microphone-position file that it was loaded from.
    Property<std::string> filePath;

    Property<bool> enabled{true, [this](bool value) { applyEnabled(value); }};
    /// dB.
    Property<float> volume{0.0f, [this](float value) { pushVolume(value); }};
    Property<float> definedVolume{0.0f, [this](float value) { pushDefinedVolume(value); }};
    Property<float> balance{0.0f, [this](float value) { pushBalance(value); }};
    Property<float> definedBalance{0.0f, [this](float value) { pushDefinedBalance(value); }};
    Property<bool> mute{false, [this](bool value) { pushMute(value); }};
    Property<bool> solo{false, [this](bool value) { applySolo(value); }};
    /// Set by the instrument while another of its positions is soloed.
    Property<bool> mutedBySolo{false, [this](bool value) { pushMutedBySolo(value); }};
    /// A position in getOutputBusNames().
    Property<int> outputBusIndex{0, [this](int value) { pushOutputBusIndex(value); }};

    QvAdaptiveLegatoModel adaptiveLegato{patchSet};

    const std::string& getInstanceId() const { return instanceId; }
    bool patchSelector(const QvPatch& patch) const { return patch.hasMicPositionInstanceId(instanceId); }
    std::vector<std::string> getOutputBusNames() const;
    /// The sum of its patches' levels.
    double getAmplitudeEnvelope() const;

    // These store and tell the instrument, but neither push nor notify. A solo also ends `mutedBySolo`.
    void setEnabledExt(bool value);
    void setSoloExt(bool value);

    // Resetting and copying leave the output and the defined values alone.
    void reset();
    void copySettingsTo(QvMicPositionModel& target) const;
    void push() const;

    void pushId(const std::string& value) const;
    void pushTitle(const std::string& value) const;
    void pushEnabled(bool value) const;
    void pushVolume(float value) const;
    void pushDefinedVolume(float value) const;
    void pushBalance(float value) const;
    void pushDefinedBalance(float value) const;
    void pushMute(bool value) const;
    void pushSolo(bool value) const;
    void pushMutedBySolo(bool value) const;
    void pushOutputBusIndex(int value) const;

private:
    void applyEnabled(bool value);
    void applySolo(bool value);

    const ExtendedEngine& engine;
};

} // namespace Sampler
