// Opens a dialog in the centre of the editor.

#pragma once

#include "QvFrontend/Toolkit/Dialogs/QvDialogWindow.h"

namespace Sampler
{

/// The dialog has the size of `content`. Its position is calculated in screen coordinates, because in a host, the
/// editor's own bounds always start at (0, 0).
[[nodiscard]] inline std::unique_ptr<QvDialogWindow> launchCentredDialog(juce::Component& content,
                                                                         const juce::Component& opener)
{
    const auto centre = opener.getTopLevelComponent()->getScreenBounds().getCentre();
    return QvDialogWindow::initialiseWindowAndLaunchAsync(content.getLocalBounds().withCentre(centre), content,
                                                          juce::Colour(0xffc9c9c9), nullptr);
}

} // namespace Sampler
