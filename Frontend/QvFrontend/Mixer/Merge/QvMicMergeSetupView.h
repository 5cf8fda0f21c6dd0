// The content of the dialog that asks for the name of a merged microphone position.

#pragma once

#include "QvFrontend/Toolkit/Widgets/DialogButton.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

class QvMicMergeSetupView : public SelfStyled<juce::Component>
{
public:
    QvMicMergeSetupView();

    void paint(juce::Graphics&) override;
    void resized() override;

    /// Explains why a name can't be used. Hidden until the user has entered such a name.
    juce::Label doubleMicNameLabel{"doubleMicNameLabel"};
    QvLabel nameLabel{{}, "Name:"};
    juce::TextEditor nameEditor;
    DialogButton startMicMergingButton{"startMicMergingButton", "Merge"};
    DialogButton cancelButton{"cancelButton", "Cancel"};
};

} // namespace Sampler
