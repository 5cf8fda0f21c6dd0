// What the dialog before a merge shows.

#pragma once

#include "QvFrontend/Toolkit/Widgets/QvLabel.h"
#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"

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
    QvRoundedCornerButton startMicMergingButton{"startMicMergingButton", "Merge", false, 11, 0, true};
    QvRoundedCornerButton cancelButton{"cancelButton", "Cancel", false, 11, 0, true};
};

} // namespace Sampler
