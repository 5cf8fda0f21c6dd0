// The question before the project makes way for another, or for none.

#pragma once

#include "QvFrontend/Toolkit/Dialogs/Asking.h"

namespace Sampler
{

class QvSamplerModel;

/// Goes on at once if nothing is unsaved, and else once the user has confirmed the verb, such as "Load".
void askBeforeLosingWork(Asking& asking, QvSamplerModel& model, const juce::String& verb, juce::Component& view,
                         std::function<void()> goOn);

} // namespace Sampler
