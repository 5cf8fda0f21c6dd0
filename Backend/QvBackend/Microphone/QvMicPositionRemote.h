// One mixer strip for all microphone positions of an instance that share a title.

#pragma once

#include "Backend/Model/Property.h"
#include "Backend/Model/Subscription.h"

#include <juce_events/juce_events.h>

namespace Sampler
{

class ExtendedEngine;
class QvMicPositionModel;

/// Setting a value sets it in every member. What the members hold comes back combined in an asynchronous update, which
/// notifies every listener whether its value changed or not. Message thread.
class QvMicPositionRemote : public std::enable_shared_from_this<QvMicPositionRemote>, public juce::AsyncUpdater
{
public:
    static constexpr int unevenOutputBusIndex = -1;

    explicit QvMicPositionRemote(const ExtendedEngine& instanceEngine) : engine(instanceEngine) {}
    ~QvMicPositionRemote() override;

    Property<std::string> name;
    // True when it holds for every member. A member that is muted by a solo counts as muted.
    Property<bool> enabled{false, [this](bool value) { setEnabledExt(value); }};
    Property<bool> mute{false, [this](bool value) { onMuteChanged(value); }};
    Property<bool> solo{false, [this](bool value) { onSoloChanged(value); }};
    // The members' means.
    Property<float> volume{1.0f, [this](float value) { onVolumeChanged(value); }};
    Property<float> balance{0.0f, [this](float value) { onBalanceChanged(value); }};
    Property<int> outputBusIndex{0, [this](int value) { onOutputBusIndexChangedExt(value); }};

    // For display: the shares of muted and of soloed members, and where the members differ.
    Property<float> muteAverage, soloAverage;
    Property<bool> unevenVolume, unevenBalance, unevenOutput;

    /// A member that ends without being removed still counts in the divisor of the means.
    void addMicPosition(const std::weak_ptr<QvMicPositionModel>& micPosition);
    /// True when no member is left.
    bool removeMicPosition(const std::weak_ptr<QvMicPositionModel>& micPosition);

    void reset();
    std::vector<std::string> getOutputBusNames() const;
    double getAmplitudeEnvelope() const;

    // These store the value and set it in the members, without comparing and without notifying the remote's listeners.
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
