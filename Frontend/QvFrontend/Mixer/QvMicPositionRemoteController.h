// Connects a remote, which stands for all microphone positions of one name, to its section.

#pragma once

#include "QvFrontend/Mixer/Strips/StripController.h"

namespace Sampler
{

class QvMicPositionRemote;
class QvMixerSection;

/// What the members differ in shows in yellow, and their different outputs as "various".
class QvMicPositionRemoteController : public StripController
{
public:
    using StripController::StripController;

    void bind(QvMixerSection& mixerSection, std::shared_ptr<QvMicPositionRemote> micPositionRemote);

    QvMicPositionRemote* getMicPositionRemoteModel() const { return remote.get(); }
    QvMixerSection* getMixerSection() const { return section; }

private:
    /// The switch's text is yellow while it holds for some members only.
    void bindShare(juce::Button& button, const Property<float>& share);
    void onLoadChanged();
    void onUnevenVolChanged();
    void onUnevenPanChanged();

    QvMixerSection* section = nullptr;
    std::shared_ptr<QvMicPositionRemote> remote;
};

} // namespace Sampler
