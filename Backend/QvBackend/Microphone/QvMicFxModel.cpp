#include "QvBackend/Microphone/QvMicFxModel.h"

#include "Backend/Strings/StringUtils.h"
#include "QvBackend/Microphone/OutputBusNames.h"
#include "QvBackend/Microphone/QvMicEffect.h"
#include "QvBackend/Processing/Rendering/RendererModel.h"

namespace Sampler
{

namespace
{

/// In the same order as in FXType.
constexpr std::array<std::string_view, 6> typeNames{"none", "convolution", "delay", "reverb", "distortion", "chorus"};

std::optional<QvMicFxModel::FXType> findType(std::string_view name)
{
    const auto found = std::ranges::find(typeNames, name);
    if (found == typeNames.end())
        return std::nullopt;
    return static_cast<QvMicFxModel::FXType>(found - typeNames.begin());
}

bool isKnown(QvMicFxModel::FXType type)
{
    return static_cast<std::size_t>(type) < typeNames.size();
}

} // namespace

QvMicFxModel::QvMicFxModel(QvModelBubblingNode* instrument, RendererModel* instanceRenderer,
                           const ExtendedEngine& instanceEngine)
    : QvModelBubblingNode(instrument),
      instanceId(StringUtils::generateUUID()),
      renderer(instanceRenderer),
      engine(instanceEngine),
      effect(std::make_unique<QvMicEffect>(*this))
{
}

QvMicFxModel::~QvMicFxModel()
{
    leaveChain();
}

QvMicFxModel::FXType QvMicFxModel::getFXTypeByString(std::string_view name)
{
    return findType(name).value_or(FXType::none);
}

void QvMicFxModel::setFxType(std::string_view name)
{
    if (const auto type = findType(name))
        fxType.set(*type);
}

std::string QvMicFxModel::getFxTypeName() const
{
    const auto type = fxType.get();
    return std::string(typeNames[isKnown(type) ? static_cast<std::size_t>(type) : 0]);
}

void QvMicFxModel::setFxTypeExt(FXType type)
{
    fxType.store(type);
    if (isKnown(type))
        effect->setConvolutionEnabled(type == FXType::convolution);
}

void QvMicFxModel::setVolumeExt(float value)
{
    volume.store(value);
    effect->setVolume(value);
}

void QvMicFxModel::setBypassedExt(bool value)
{
    bypassed.store(value);
    effect->fxBypassed = value;
}

void QvMicFxModel::setSoloExt(bool value)
{
    solo.store(value);
    effect->fxSolo = value;
}

void QvMicFxModel::setConvolutionLoadedIRIndexExt(int index)
{
    if (effect->hasConvolution())
        acceptedIRIndex = index;
    convolutionLoadedIRIndex.store(acceptedIRIndex);
}

void QvMicFxModel::setIndex(int position)
{
    if (!renderer)
        return;
    leaveChain();
    chainPosition = position;
    renderer->attachFX(effect.get(), position);
}

void QvMicFxModel::leaveChain()
{
    // Pass the effect instead of its position. The position may have changed, because all instruments share the chain.
    if (renderer)
        renderer->removeFX(effect.get());
}

std::vector<std::string> QvMicFxModel::getOutputBusNames() const
{
    return Sampler::getOutputBusNames(engine);
}

double QvMicFxModel::getAmplitudeEnvelope() const
{
    return bypassed.get() ? 0.0 : effect->getLevel();
}

} // namespace Sampler
