// A dialog on the desktop, over the middle of the editor.

#pragma once

#include "QvFrontend/Toolkit/Dialogs/QvDialogWindow.h"

namespace Sampler
{

/// Of the content's size. Placed by screen bounds: in a host the editor's own begin at (0, 0).
[[nodiscard]] inline std::unique_ptr<QvDialogWindow> launchCentredDialog(juce::Component& content,
                                                                         const juce::Component& opener)
{
    const auto centre = opener.getTopLevelComponent()->getScreenBounds().getCentre();
    return QvDialogWindow::initialiseWindowAndLaunchAsync(content.getLocalBounds().withCentre(centre), content,
                                                          juce::Colour(0xffc9c9c9), nullptr);
}

} // namespace Sampler
