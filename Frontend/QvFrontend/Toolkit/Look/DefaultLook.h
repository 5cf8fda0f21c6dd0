// The look of everything that has none of its own: menus, alerts, tooltips, and fonts without a face.

#pragma once

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

/// While any of these exists, one QvLookAndFeel is the process's default. Hold one before building a view.
class DefaultLook
{
    struct Installed : QvLookAndFeel
    {
        Installed();
        ~Installed() override;

        /// For the chooser that JUCE shows where the desktop has none.
        void drawFileBrowserRow(juce::Graphics&, int width, int height, const juce::File&, const juce::String& name,
                                juce::Image* icon, const juce::String& size, const juce::String& time, bool isDirectory,
                                bool isSelected, int index, juce::DirectoryContentsDisplayComponent&) override;
    };

    juce::SharedResourcePointer<Installed> look;
};

} // namespace Sampler
