// The look of all components that have no look of their own, such as menus, alerts and tooltips. It also provides the
// typeface for all fonts.

#pragma once

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

/// Makes a QvLookAndFeel the default look of JUCE for as long as at least one DefaultLook exists. Create a DefaultLook
/// before you create a view.
class DefaultLook
{
    struct Installed : QvLookAndFeel
    {
        Installed();
        ~Installed() override;

        /// Draws a row in JUCE's own file chooser, which is used if the desktop doesn't provide a file chooser.
        void drawFileBrowserRow(juce::Graphics&, int width, int height, const juce::File&, const juce::String& name,
                                juce::Image* icon, const juce::String& size, const juce::String& time, bool isDirectory,
                                bool isSelected, int index, juce::DirectoryContentsDisplayComponent&) override;
    };

    juce::SharedResourcePointer<Installed> look;
};

} // namespace Sampler
