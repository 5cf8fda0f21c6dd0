// The question whether to delete a microphone position.

#pragma once

#include "QvFrontend/Toolkit/Widgets/DialogButton.h"

namespace Sampler
{

class QvLibraryInstrumentsDeleteMicComponent : public juce::Component
{
public:
    /// At least 290 x 55, and wider for a long title.
    explicit QvLibraryInstrumentsDeleteMicComponent(const juce::String& micTitle);

    void paint(juce::Graphics& g) override;
    void resized() override;

    const juce::String question;
    DialogButton yesButton{"Yes, Delete"}, closeButton{"Close"};
};

} // namespace Sampler
