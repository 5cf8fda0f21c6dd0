// The dynamic layers of one articulation, the range they span, and its muted sound.

#pragma once

#include "Backend/Model/Model.h"
#include "QvBackend/Articulation/QvMirroredList.h"

namespace Sampler
{

class QvDynamicLayerModel : public Model
{
public:
    using Entry = QvPatchDynamicLayer;

    explicit QvDynamicLayerModel(QvPatchEntries<Entry> patchEntries) : entries(std::move(patchEntries)) {}

    Property<std::string> title{{}, [this](const std::string& value) { pushTitle(value); }};
    Property<bool> enabled{true, [this](bool value) { pushEnabled(value); }};
    Property<float> loudness{0.0f, [this](float value) { pushLoudness(value); }};
    Property<float> definedLoudness{0.0f, [this](float value) { pushDefinedLoudness(value); }};

    // These two leave the title out.
    void reset();
    void push() const;
    void copySettingsTo(QvDynamicLayerModel& target) const;

    void pushTitle(const std::string& value) const { entries.push(&Entry::title, value); }
    void pushEnabled(bool value) const { entries.push(&Entry::enabled, &Entry::setEnabledExt, value); }
    void pushLoudness(float value) const { entries.push(&Entry::loudness, &Entry::setLoudnessExt, value); }
    void pushDefinedLoudness(float value) const { entries.push(&Entry::definedLoudness, value); }

private:
    const QvPatchEntries<Entry> entries;
};

/// One band of the equalizer that makes the muted sound. A change is heard once that is next built.
class QvConSordinoBandModel : public Model
{
public:
    using Entry = QvPatchConSordinoBand;

    explicit QvConSordinoBandModel(QvPatchEntries<Entry> patchEntries) : entries(std::move(patchEntries)) {}

    Property<double> frequency{0.0, [this](double value) { pushFrequency(value); }};
    Property<double> qFactor{0.0, [this](double value) { pushQFactor(value); }};
    Property<double> gain{0.0, [this](double value) { pushGain(value); }};

    /// A band keeps its values.
    void reset() {}
    void push() const;
    void copySettingsTo(QvConSordinoBandModel& target) const;

    void pushFrequency(double value) const { entries.push(&Entry::frequency, value); }
    void pushQFactor(double value) const { entries.push(&Entry::qFactor, value); }
    void pushGain(double value) const { entries.push(&Entry::gain, value); }

private:
    const QvPatchEntries<Entry> entries;
};

/// Message thread.
class QvDynamicsOptionsModel : public Model
{
public:
    explicit QvDynamicsOptionsModel(const QvPatchSet& patchSet);

    Property<bool> niente{false, [this](bool value) { pushNiente(value); }};
    Property<bool> softLowLayer{false, [this](bool value) { pushSoftLowLayer(value); }};
    Property<bool> conSordino{false, [this](bool value) { pushConSordino(value); }};
    Property<bool> cutOffFilter{false, [this](bool value) { pushCutOffFilter(value); }};
    Property<float> filterRange{0.0f, [this](float value) { pushFilterRange(value); }};
    /// 0 to 1, for an expansion of 0 to -80 dB.
    Property<float> volumeRange{0.0f, [this](float value) { pushVolumeRange(value); }};

    QvMirroredList<QvDynamicLayerModel> dynamicLayers;
    QvMirroredList<QvConSordinoBandModel> conSordinoBands;

    std::shared_ptr<QvDynamicLayerModel> addDynamicLayer();
    std::shared_ptr<QvConSordinoBandModel> addConSordinoBand();

    /// Keeps the con-sordino bands.
    void reset();
    void push() const;
    void copySettingsTo(QvDynamicsOptionsModel& target) const;

    void pushNiente(bool value) const;
    void pushSoftLowLayer(bool value) const;
    void pushConSordino(bool value) const;
    void pushCutOffFilter(bool value) const;
    void pushFilterRange(float value) const;
    void pushVolumeRange(float value) const;

private:
    const QvPatchSet& patches;
};

} // namespace Sampler
