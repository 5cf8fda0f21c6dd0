#include "QvBackend/Microphone/QvMicPositionRemote.h"

#include "QvBackend/Microphone/OutputBusNames.h"
#include "QvBackend/Microphone/QvMicPositionModel.h"

namespace Sampler
{

namespace
{

using MicPositions = std::vector<std::shared_ptr<QvMicPositionModel>>;

template <typename Setting>
bool isUneven(const MicPositions& micPositions, Setting QvMicPositionModel::*setting)
{
    const auto valueOf = [setting](const auto& micPosition) { return ((*micPosition).*setting).get(); };
    return std::ranges::adjacent_find(micPositions, std::not_equal_to(), valueOf) != micPositions.end();
}

} // namespace

QvMicPositionRemote::~QvMicPositionRemote()
{
    cancelPendingUpdate();
}

void QvMicPositionRemote::addMicPosition(const std::weak_ptr<QvMicPositionModel>& micPosition)
{
    const std::shared_ptr position(micPosition);
    auto& subscriptions = members.emplace_back(Member{micPosition, {}}).subscriptions;
    const auto listen = [&](const ListenerCollection<>& property, auto handler)
    { subscriptions.emplace_back(property, createListener(this, handler)); };

    listen(position->enabled, &QvMicPositionRemote::onMicPositionEnabledChanged);
    listen(position->outputBusIndex, &QvMicPositionRemote::onMicPositionBusChanged);
    const auto listenForUpdate = [&](const auto&... properties)
    { (listen(properties, &QvMicPositionRemote::triggerAsyncUpdate), ...); };
    listenForUpdate(position->outputBusIndex, position->volume, position->balance, position->solo, position->mute,
                    position->mutedBySolo);

    onMicPositionEnabledChanged();
    triggerAsyncUpdate();
}

bool QvMicPositionRemote::removeMicPosition(const std::weak_ptr<QvMicPositionModel>& micPosition)
{
    const auto positionOf = [](const Member& member) { return member.micPosition.lock(); };
    if (const auto found = std::ranges::find(members, micPosition.lock(), positionOf); found != members.end())
    {
        members.erase(found);
        if (!members.empty())
            onMicPositionEnabledChanged();
        triggerAsyncUpdate();
    }
    return members.empty();
}

void QvMicPositionRemote::reset()
{
    resetAll(name, volume, balance, mute, solo);
}

std::vector<std::string> QvMicPositionRemote::getOutputBusNames() const
{
    return Sampler::getOutputBusNames(engine);
}

double QvMicPositionRemote::getAmplitudeEnvelope() const
{
    double mean = 0.0;
    for (const auto& position : getLiveMembers())
        mean += position->getAmplitudeEnvelope() / static_cast<double>(members.size());
    return mean;
}

MicPositions QvMicPositionRemote::getLiveMembers() const
{
    MicPositions live;
    for (const auto& member : members)
        if (auto position = member.micPosition.lock())
            live.push_back(std::move(position));
    return live;
}

template <typename T, typename Setting>
void QvMicPositionRemote::setEverywhere(Property<T>& own, Setting QvMicPositionModel::*setting, T value)
{
    own.store(value);
    runForAll(getLiveMembers(), [&](const auto& position) { ((*position).*setting).set(value); });
}

void QvMicPositionRemote::setEnabledExt(bool value)
{
    setEverywhere(enabled, &QvMicPositionModel::enabled, value);
}

void QvMicPositionRemote::onMuteChanged(bool value)
{
    setEverywhere(mute, &QvMicPositionModel::mute, value);
}

void QvMicPositionRemote::onSoloChanged(bool value)
{
    setEverywhere(solo, &QvMicPositionModel::solo, value);
}

void QvMicPositionRemote::onVolumeChanged(float value)
{
    setEverywhere(volume, &QvMicPositionModel::volume, value);
}

void QvMicPositionRemote::onBalanceChanged(float value)
{
    setEverywhere(balance, &QvMicPositionModel::balance, value);
}

void QvMicPositionRemote::onOutputBusIndexChangedExt(int value)
{
    if (value == unevenOutputBusIndex)
        outputBusIndex.store(value);
    else
        setEverywhere(outputBusIndex, &QvMicPositionModel::outputBusIndex, value);
}

void QvMicPositionRemote::onMicPositionEnabledChanged()
{
    enabled.store(std::ranges::all_of(getLiveMembers(), [](const auto& position) { return position->enabled.get(); }));
    enabled.notify();
}

void QvMicPositionRemote::onMicPositionBusChanged()
{
    const auto live = getLiveMembers();
    const bool isCommon = !live.empty() && !isUneven(live, &QvMicPositionModel::outputBusIndex);
    outputBusIndex.set(isCommon ? live.front()->outputBusIndex.get() : unevenOutputBusIndex);
}

void QvMicPositionRemote::handleAsyncUpdate()
{
    if (members.empty())
        return;

    const auto live = getLiveMembers();
    const auto mean = [&](auto valueOf)
    {
        float sum = 0.0f;
        for (const auto& position : live)
            sum += static_cast<float>(valueOf(*position));
        return sum / static_cast<float>(members.size());
    };

    // First store all values, and then notify the listeners. If a listener is notified of one value, it may also read
    // the others.
    soloAverage.store(mean([](const auto& position) { return position.solo.get(); }));
    muteAverage.store(mean([](const auto& position) { return position.mute.get() || position.mutedBySolo.get(); }));
    volume.store(mean([](const auto& position) { return position.volume.get(); }));
    balance.store(mean([](const auto& position) { return position.balance.get(); }));
    unevenVolume.store(isUneven(live, &QvMicPositionModel::volume));
    unevenBalance.store(isUneven(live, &QvMicPositionModel::balance));
    unevenOutput.store(isUneven(live, &QvMicPositionModel::outputBusIndex));
    solo.store(soloAverage.equals(1.0f));
    mute.store(muteAverage.equals(1.0f));
    const int firstOutput = live.empty() ? 0 : live.front()->outputBusIndex.get();
    outputBusIndex.store(unevenOutput.get() ? unevenOutputBusIndex : firstOutput);

    const auto notifyAll = [](auto&... properties) { (properties.notify(), ...); };
    notifyAll(soloAverage, muteAverage, volume, balance, solo, mute, outputBusIndex, unevenVolume, unevenBalance,
              unevenOutput);
}

} // namespace Sampler
