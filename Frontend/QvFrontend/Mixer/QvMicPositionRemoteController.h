// Connects a mixer strip to a QvMicPositionRemote, which controls all microphone positions with the same name.

#pragma once

#include "QvFrontend/Mixer/Strips/StripController.h"

namespace Sampler
{

class QvMicPositionRemote;
class QvMixerSection;

/// The strip controls several microphone positions. If they have different settings, the strip marks these settings in
/// yellow. If they have different outputs, it shows "various".
class QvMicPositionRemoteController : public StripController
{
public:
    using StripController::StripController;

    void bind(QvMixerSection& mixerSection, std::shared_ptr<QvMicPositionRemote> micPositionRemote);

    QvMicPositionRemote* getMicPositionRemoteModel() const { return remote.get(); }
    QvMixerSection* getMixerSection() const { return section; }

private:
    /// Connects a solo or mute button to `share`, the proportion of microphone positions that are soloed or muted. The
    /// button's text is yellow if this applies to some of the positions, but not to all.
    void bindPartlyOnMark(juce::Button& button, const Property<float>& share);
    void onLoadChanged();
    void onUnevenVolChanged();
    void onUnevenPanChanged();

    QvMixerSection* section = nullptr;
    std::shared_ptr<QvMicPositionRemote> remote;
};

} // namespace Sampler
