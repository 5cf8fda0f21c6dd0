// Asks the user before an action discards unsaved changes.

#pragma once

#include "QvFrontend/Toolkit/Dialogs/Asking.h"

namespace Sampler
{

class QvSamplerModel;

/// Calls `goOn` at once if there are no unsaved changes. Otherwise asks the user, and calls `goOn` only if the user
/// confirms. The question closes if `asking` is destroyed. `verb` is the text of the button that confirms, for example
/// "Load".
void askBeforeLosingWork(Asking& asking, QvSamplerModel& model, const juce::String& verb, juce::Component& view,
                         std::function<void()> goOn);

} // namespace Sampler
