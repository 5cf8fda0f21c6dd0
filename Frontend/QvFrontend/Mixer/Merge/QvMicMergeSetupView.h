// What the dialog before a merge shows.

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

    /// The error line, hidden until a name is refused.
    juce::Label doubleMicNameLabel{"doubleMicNameLabel"};
    QvLabel nameLabel{{}, "Name:"};
    juce::TextEditor nameEditor;
    DialogButton startMicMergingButton{"startMicMergingButton", "Merge"};
    DialogButton cancelButton{"cancelButton", "Cancel"};
};

} // namespace Sampler
