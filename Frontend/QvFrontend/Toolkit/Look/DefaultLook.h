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
    };

    juce::SharedResourcePointer<Installed> look;
};

} // namespace Sampler
