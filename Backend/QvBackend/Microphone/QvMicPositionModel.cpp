#include "QvBackend/Microphone/QvMicPositionModel.h"

#include "Backend/Strings/StringUtils.h"
#include "QvBackend/Microphone/OutputBusNames.h"
#include "QvBackend/Patch/QvPatchContainer.h"

namespace Sampler
{

QvMicPositionModel::QvMicPositionModel(QvModelBubblingNode* instrument, QvPatchContainer& container)
    : QvModelBubblingNode(instrument),
      instanceId(StringUtils::generateUUID()),
      patchSet(container, std::bind_front(&QvMicPositionModel::patchSelector, this)),
      engine(container.getEngine())
{
}

std::vector<std::string> QvMicPositionModel::getOutputBusNames() const
{
    return Sampler::getOutputBusNames(engine);
}

double QvMicPositionModel::getAmplitudeEnvelope() const
{
    double sum = 0.0;
    for (const auto& patch : patchSet.snapshot())
        sum += patch->getAmplitudeEnvelope();
    return sum;
}

void QvMicPositionModel::setEnabledExt(bool value)
{
    enabled.store(value);
    onMicPositionEnabledChanged(this);
}

void QvMicPositionModel::applyEnabled(bool value)
{
    setEnabledExt(value);
    pushEnabled(value);
}

void QvMicPositionModel::setSoloExt(bool value)
{
    solo.store(value);
    if (value)
        mutedBySolo.set(false);
    onMicPositionSoloChanged(this);
}

void QvMicPositionModel::applySolo(bool value)
{
    setSoloExt(value);
    pushSolo(value);
}

void QvMicPositionModel::reset()
{
    adaptiveLegato.reset();
    resetAll(id, title, sortIndex, enabled, filePath, volume, balance, mute, solo, mutedBySolo);
}

void QvMicPositionModel::copySettingsTo(QvMicPositionModel& target) const
{
    using Self = QvMicPositionModel;
    copyProperties(*this, target, &Self::id, &Self::title, &Self::sortIndex, &Self::enabled, &Self::filePath,
                   &Self::volume, &Self::balance, &Self::mute, &Self::solo, &Self::mutedBySolo);
    adaptiveLegato.copySettingsTo(target.adaptiveLegato);
}

void QvMicPositionModel::push() const
{
    pushId(id.get());
    pushTitle(title.get());
    pushEnabled(enabled.get());
    pushVolume(volume.get());
    pushBalance(balance.get());
    pushMute(mute.get());
    pushSolo(solo.get());
    pushMutedBySolo(mutedBySolo.get());
    pushOutputBusIndex(outputBusIndex.get());
    adaptiveLegato.push();
}

void QvMicPositionModel::pushId(const std::string& value) const
{
    patchSet.push(&QvPatch::micPositionId, value);
}

void QvMicPositionModel::pushTitle(const std::string& value) const
{
    patchSet.push(&QvPatch::micPositionTitle, value);
}

void QvMicPositionModel::pushEnabled(bool value) const
{
    patchSet.push(&QvPatch::micPositionEnabled, &QvPatch::setMicPositionEnabledExt, value);
}

void QvMicPositionModel::pushVolume(float value) const
{
    patchSet.push(&QvPatch::micPositionVolume, &QvPatch::setMicPositionVolumeExt, value);
}

void QvMicPositionModel::pushDefinedVolume(float value) const
{
    patchSet.push(&QvPatch::micPositionDefinedVolume, value);
}

void QvMicPositionModel::pushBalance(float value) const
{
    patchSet.push(&QvPatch::micPositionBalance, &QvPatch::setMicPositionBalanceExt, value);
}

void QvMicPositionModel::pushDefinedBalance(float value) const
{
    patchSet.push(&QvPatch::micPositionDefinedBalance, value);
}

void QvMicPositionModel::pushMute(bool value) const
{
    patchSet.push(&QvPatch::micPositionMute, &QvPatch::setMicPositionMuteExt, value);
}

void QvMicPositionModel::pushSolo(bool value) const
{
    patchSet.push(&QvPatch::micPositionSolo, &QvPatch::setMicPositionSoloExt, value);
}

void QvMicPositionModel::pushMutedBySolo(bool value) const
{
    patchSet.push(&QvPatch::micPositionMutedBySolo, &QvPatch::setMicPositionMutedBySoloExt, value);
}

void QvMicPositionModel::pushOutputBusIndex(int value) const
{
    patchSet.push(&QvPatch::micPositionOutputBusIndex, &QvPatch::setMicPositionOutputBusIndexExt, value);
}

} // namespace Sampler
