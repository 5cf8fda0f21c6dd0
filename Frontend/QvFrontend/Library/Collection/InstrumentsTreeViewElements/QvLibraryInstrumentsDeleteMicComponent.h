// The question whether to delete a microphone position.

#pragma once

#include "QvFrontend/Toolkit/Widgets/DialogButton.h"

namespace Sampler
{

class QvLibraryInstrumentsDeleteMicComponent : public juce::Component
{
public:
    /// At least 290 x 55, wider for a long title, and higher when it says that the files will stay.
    QvLibraryInstrumentsDeleteMicComponent(const juce::String& micTitle, bool filesWillStay);

    void paint(juce::Graphics& g) override;
    void resized() override;

    const juce::String question;
    const bool filesStay;
    DialogButton yesButton{"Yes, Delete"}, closeButton{"Close"};
};

} // namespace Sampler
