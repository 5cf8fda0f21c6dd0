// Only one process can change the library and the other shared files. In all other processes, some buttons are
// disabled, and their tooltips explain the reason.

#pragma once

#include "QvBackend/Files/QvBackendFileManager.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Returns an empty text if this process can change the library.
inline juce::String getReadonlyTooltip(bool isReadonly)
{
    if (!isReadonly)
        return {};
    if (QvBackendFileManager::getInstance().hasLockFailed())
        return "The library can't be changed, because this file can't be locked:\n" +
               juce::String(QvBackendFileManager::getSyncFilePath());
    return "You already opened a VESK Player instance\n"
           "To use this feature please proceed to the first instance you opened";
}

inline void showReadonlyState(juce::Button& button, bool isReadonly)
{
    button.setEnabled(!isReadonly);
    button.setTooltip(getReadonlyTooltip(isReadonly));
}

} // namespace Sampler
