// Asks the user whether to delete a microphone position.

#pragma once

#include "QvFrontend/Toolkit/Widgets/DialogButton.h"

namespace Sampler
{

class QvLibraryInstrumentsDeleteMicComponent : public juce::Component
{
public:
    /// If `filesWillStay` is true, a second line tells the user that the files won't be deleted. The size of the
    /// component depends on its texts.
    QvLibraryInstrumentsDeleteMicComponent(const juce::String& micTitle, bool filesWillStay);

    void paint(juce::Graphics& g) override;
    void resized() override;

    const juce::String question;
    const bool filesStay;
    DialogButton yesButton{"Yes, Delete"}, closeButton{"Close"};
};

} // namespace Sampler
