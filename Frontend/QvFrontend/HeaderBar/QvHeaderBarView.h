// The strip across the top of the main view.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvHeaderBarView : public juce::Component
{
public:
    QvHeaderBarView();

    std::function<void()> onLogoClicked;

    juce::ImageButton userButton;
    juce::TextButton userNameButton{"UserAvatarNameButton"};
};

} // namespace Sampler
