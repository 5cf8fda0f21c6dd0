// A strip in the mixer that controls several microphone positions: all those of the instance that have the same title.

#pragma once

#include "Backend/Model/Property.h"
#include "Backend/Model/Subscription.h"

#include <juce_events/juce_events.h>

namespace Sampler
{

class ExtendedEngine;
class QvMicPositionModel;

/// Controls all microphone positions that were added with addMicPosition(). If you set a value of this object, all
/// these positions get the value too. If one of them changes, this object updates its own values, most of them a moment
/// later. It then notifies the listeners of all these values, even of those that are still the same.
///
/// Message thread only.
class QvMicPositionRemote : public std::enable_shared_from_this<QvMicPositionRemote>, public juce::AsyncUpdater
{
public:
    static constexpr int unevenOutputBusIndex = -1;

    explicit QvMicPositionRemote(const ExtendedEngine& instanceEngine) : engine(instanceEngine) {}
    ~QvMicPositionRemote() override;

    Property<std::string> name;
    // These values are true if they are true for all positions. If a position is silent because another one is soloed,
    // it counts as muted.
    Property<bool> enabled{false, [this](bool value) { setEnabledExt(value); }};
    Property<bool> mute{false, [this](bool value) { onMuteChanged(value); }};
    Property<bool> solo{false, [this](bool value) { onSoloChanged(value); }};
    // `volume` and `balance` are the mean values of all positions. `outputBusIndex` is `unevenOutputBusIndex` if the
    // positions have different outputs.
    Property<float> volume{1.0f, [this](float value) { onVolumeChanged(value); }};
    Property<float> balance{0.0f, [this](float value) { onBalanceChanged(value); }};
    Property<int> outputBusIndex{0, [this](int value) { onOutputBusIndexChangedExt(value); }};

    // Only for the display. `muteAverage` and `soloAverage` are the proportions of positions that are muted or soloed,
    // from 0 to 1. The other values are true if the positions have different settings.
    Property<float> muteAverage, soloAverage;
    Property<bool> unevenVolume, unevenBalance, unevenOutput;

    /// Call removeMicPosition() before the position is destroyed. Otherwise, the mean values will be too low.
    void addMicPosition(const std::weak_ptr<QvMicPositionModel>& micPosition);
    /// Returns true if the strip has no positions any more.
    bool removeMicPosition(const std::weak_ptr<QvMicPositionModel>& micPosition);

    void reset();
    std::vector<std::string> getOutputBusNames() const;
    double getAmplitudeEnvelope() const;

    // These functions set the value in all microphone positions, even if the strip already has this value. They don't
    // notify the listeners of the strip.
    void setEnabledExt(bool value);
    void onMuteChanged(bool value);
    void onSoloChanged(bool value);
    void onVolumeChanged(float value);
    void onBalanceChanged(float value);
    void onOutputBusIndexChangedExt(int value);

    void handleAsyncUpdate() override;

private:
    struct Member
    {
        std::weak_ptr<QvMicPositionModel> micPosition;
        std::vector<Subscription> subscriptions;
    };

    std::vector<std::shared_ptr<QvMicPositionModel>> getLiveMembers() const;
    template <typename T, typename Setting>
    void setEverywhere(Property<T>& own, Setting QvMicPositionModel::*setting, T value);
    void onMicPositionEnabledChanged();
    void onMicPositionBusChanged();

    const ExtendedEngine& engine;
    std::vector<Member> members;
};

} // namespace Sampler
