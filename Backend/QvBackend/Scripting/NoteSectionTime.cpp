#include "QvBackend/Scripting/NoteSectionTime.h"

#include <algorithm>

namespace Sampler
{
namespace
{

/// For each block. Notes that sections answer with notes may multiply from one to the next.
const juce::RelativeTime limitOfAnswers(0.1);

} // namespace

NoteSectionTime::Block::Block(NoteSectionTime& instanceTime, bool isExported)
    : time(instanceTime),
      event(time.refill(isExported), isExported ? juce::RelativeTime(ScriptEvent::sectionSeconds) : limitOfAnswers)
{
}

NoteSectionTime::Block::~Block()
{
    time.left = std::max(0.0, time.left - event.getTakenMilliseconds());
}

juce::RelativeTime NoteSectionTime::refill(bool isExported)
{
    const double now = juce::Time::getMillisecondCounterHiRes();
    const double earned = (now - std::exchange(refilledAt, now)) / 10;
    left = isExported ? full : std::min(full, left + earned);
    return juce::RelativeTime(left / 1000);
}

} // namespace Sampler
