#include "QvFrontend/HeaderBar/QvAudioMainOutput.h"

namespace Sampler
{

QvAudioMainOutput::QvAudioMainOutput(bool isVertical)
    : Component("AudioOutput"),
      left(isVertical, lowestDecibels, 0),
      right(isVertical, lowestDecibels, 0),
      vertical(isVertical)
{
    for (auto* meter : {&left, &right})
    {
        meter->setValue(lowestDecibels);
        addAndMakeVisible(meter);
    }
}

void QvAudioMainOutput::resized()
{
    const int width = getWidth(), height = getHeight();
    left.setSize(vertical ? width / 2 - 1 : width, vertical ? height : height / 2 - 1);
    right.setBounds(left.getBounds().withPosition(vertical ? width / 2 + 1 : 0, vertical ? 0 : height / 2 + 2));
}

} // namespace Sampler
