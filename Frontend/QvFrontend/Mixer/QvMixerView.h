// The mixer page. It shows one of two lists. The first list contains the instruments. In the second list, each strip
// controls all microphone positions with the same name. The user chooses the list with the two buttons at the bottom.

#pragma once

#include "QvFrontend/Mixer/Merge/QvMicMergeSetupWindow.h"
#include "QvFrontend/Mixer/QvMixerViewport.h"
#include "QvFrontend/Toolkit/Widgets/QvRoundedCornerButton.h"

namespace Sampler
{

class QvMixerView : public juce::Component
{
public:
    QvMixerView();

    /// Shows one of the two viewports and hides the other. Also updates the two buttons.
    void showList(const QvMixerViewport& list);

    void resized() override;

    QvRoundedCornerButton mixerMainButton{"mixerMainButton", "Mixer", false, 12, 3, false};
    QvRoundedCornerButton micRemoteButton{"micRemoteButton", "Mic Remote", false, 12, 3, false};
    QvMixerViewport instrumentsViewport, micRemotesViewport;
    QvMicMergeSetupWindow micMergeSetupWindow;
};

} // namespace Sampler
