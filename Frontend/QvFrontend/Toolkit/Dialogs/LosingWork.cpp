#include "QvFrontend/Toolkit/Dialogs/LosingWork.h"

#include "QvBackend/Sampler/QvSamplerModel.h"

namespace Sampler
{

void askBeforeLosingWork(Asking& asking, QvSamplerModel& model, const juce::String& verb, juce::Component& view,
                         std::function<void()> goOn)
{
    if (!model.getUnsavedWork().exists())
        return goOn();
    asking = askQuestion({.title = verb + " without saving?",
                          .message = "All changes since the last save will be lost.",
                          .answers = {verb, "Cancel"},
                          .associatedComponent = &view},
                         [goOn = std::move(goOn)](int answer)
                         {
                             if (answer == 1)
                                 goOn();
                         });
}

} // namespace Sampler
