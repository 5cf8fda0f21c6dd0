#include "QvBackend/Scripting/NoteSectionTime.h"

#include <algorithm>

namespace Sampler
{

NoteSectionTime::Block::Block(NoteSectionTime& instanceTime) : time(instanceTime), event(time.getLeft()) {}

NoteSectionTime::Block::~Block()
{
    const double now = juce::Time::getMillisecondCounterHiRes();
    time.left = std::max(0.0, time.left - (now - std::exchange(time.countedUntil, now)));
}

juce::RelativeTime NoteSectionTime::getLeft()
{
    const double now = juce::Time::getMillisecondCounterHiRes();
    left = std::min(full, left + (now - std::exchange(countedUntil, now)) / 10);
    return juce::RelativeTime(left / 1000);
}

} // namespace Sampler
