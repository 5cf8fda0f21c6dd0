// The mixer page.

#pragma once

#include "QvFrontend/Mixer/Merge/QvMicMergeSetupWindow.h"
#include "QvFrontend/Mixer/QvMixerViewport.h"
#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"

namespace Sampler
{

/// It shows the instruments or the remotes, over two buttons that choose between them.
class QvMixerView : public juce::Component
{
public:
    QvMixerView();

    /// One of the two viewports. Its button goes on.
    void showList(const QvMixerViewport& list);

    void resized() override;

    QvRoundedCornerButton mixerMainButton{"mixerMainButton", "Mixer", false, 12, 3, false};
    QvRoundedCornerButton micRemoteButton{"micRemoteButton", "Mic Remote", false, 12, 3, false};
    QvMixerViewport instrumentsViewport, micRemotesViewport;
    QvMicMergeSetupWindow micMergeSetupWindow;
};

} // namespace Sampler
